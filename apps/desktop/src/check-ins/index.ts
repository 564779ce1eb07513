/** How an organization's people are: the pet asks them, and takes their answers there. */
export { createManagerCheckIns, type ManagerCheckInService, type OfferCheckIn } from './service';
