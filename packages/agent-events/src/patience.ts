/** An agent shall not wait for us, whether it forgets to close the pipe or the pet is slow. */
export const patienceMs = 1000;
