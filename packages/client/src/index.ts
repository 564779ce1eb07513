/** Talks to the running desktop program. */
export {
  findDiscoveryFilePath,
  getDiscoveryFilePath,
  getSecureXdgRuntimeDir,
  type IpcDiscoveryFile,
  readDiscoveryFile,
} from './discovery';
export { type IpcEndpoint, ipv4Bytes, parseIpcEndpoint } from './endpoint';
export * from './protocol';
export { BurrowlyUnavailableError, request } from './request';
