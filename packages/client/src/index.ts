/** Talks to the running desktop program. */
export {
  findDiscoveryFilePath,
  getDiscoveryFilePath,
  getSecureXdgRuntimeDir,
  type IpcDiscoveryFile,
  readDiscoveryFile,
} from './discovery.js';
export { type IpcEndpoint, ipv4Bytes, parseIpcEndpoint } from './endpoint.js';
export * from './protocol/index.js';
export { BurrowlyUnavailableError, request } from './request.js';
