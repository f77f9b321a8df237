let told = 0;

/** Remembers that the user was just told of a failure. */
export const noteToldFailure = () => void told++;

/** Runs work that may fail with false, and tells the user so unless some part of it already has. */
export async function orTell<T>(work: () => Promise<T>, tell: () => void): Promise<T> {
  const before = told;
  const result = await work();
  if (result === false && told === before) {
    tell();
    noteToldFailure();
  }
  return result;
}
