/** An agent shall not wait for us, whether it forgets to close the pipe or another machine is slow. */
export const patienceMs = 1000;

/** The program on this machine answers at once. While it hangs, it gets to hear later what it was told. */
export const localPatienceMs = 100;
