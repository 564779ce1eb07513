/** Letters, and the couriers who bring them. */
export { createDeliveries, type Deliveries } from './deliveries';
