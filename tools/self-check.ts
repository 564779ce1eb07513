/** Runs a check as a program: the last line on standard error tells how it ended, and so does the status. */
export async function runSelfCheck(passed: string, check: () => void | Promise<void>): Promise<void> {
  try {
    await check();
    console.error(passed);
  } catch (error) {
    console.error(error instanceof Error ? error.message : error);
    process.exitCode = 1;
  }
}
