/** The pets of an office, on their way between its machines. */
export { createVisits, type Visits, type VisitsDeps } from './visits';
