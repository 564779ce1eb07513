/** The pets of an office, on their way between its machines. */

export { createPetOfAgents } from './pet-of-agents';
export { createVisits, type Visits, type VisitsDeps } from './visits';
