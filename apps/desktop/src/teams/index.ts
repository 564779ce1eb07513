/** An organization's pets and plugins on this computer. */
export { createTeamService, type TeamService, type TeamServiceDeps } from './team-service';
