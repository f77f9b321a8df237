/** Port of the page in a browser. Lower ones may belong to the system; simulated devices take the next one. */
export function portFrom(setting: string | undefined): number {
  const port = Number(setting || 18620);
  if (Number.isInteger(port) && port >= 1024 && port <= 65534) return port;
  throw new Error(`CONFIGURATOR_PORT is "${setting}", but must be a number from 1024 to 65534.`);
}
