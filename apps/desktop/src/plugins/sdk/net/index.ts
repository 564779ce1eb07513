/** Lets plugins talk to the hosts that their users have approved. */
export { allowedHostsOf, createMediaDownload, createNetCalls } from './calls';
