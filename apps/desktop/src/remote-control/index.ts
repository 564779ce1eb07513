/** Lets agents on other machines reach the default pet, once its user has opened a door for them and paired them. */
export { listBindAddresses } from './addresses';
export { createRemoteControl, type RemoteControl } from './remote-control';
export { validateRemoteScopeList } from './requests';
export type { RemoteControlService } from './service';
