/** Runs work whose failure callers learn as false; the console tells the reason. */
export async function succeeds(what: string, work: () => Promise<boolean>): Promise<boolean> {
  try {
    return await work();
  } catch (error) {
    console.error(`${what} failed`, error);
    return false;
  }
}
