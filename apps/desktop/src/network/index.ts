export { isLocalAddress, isMetadataHost, isPublicAddress } from './addresses';
export { fetchBounded } from './bounded-fetch';
export { withDeadline } from './deadline';
export { type DirectRequest, requestDirectly } from './direct-request';
export { createStandInInternet, type Internet, internet } from './internet';
export { nameCause } from './name-cause';
export { readBody, readChunks } from './read-body';
export { isSameSecret } from './same-secret';
