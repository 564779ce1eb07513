/** Talks to the running desktop program. */
export {
  findOtherComputer,
  findRuntimeFolder,
  getDiscoveryFilePath,
  getSecureXdgRuntimeDir,
  type IpcDiscoveryFile,
  readDiscoveryFile,
} from './discovery.js';
export { type IpcEndpoint, ipv4Bytes, parseIpcEndpoint } from './endpoint.js';
export { BurrowlyUnavailableError } from './exchange.js';
export { isAlive } from './process-alive.js';
export * from './protocol/index.js';
export { BurrowlyRemoteError, findRemoteDesktop, type RemoteDesktop } from './remote.js';
export { type Answer, request } from './request.js';
