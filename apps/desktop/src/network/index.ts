export { fetchBounded, nameCause } from './bounded-fetch';
export { readBody } from './read-body';
