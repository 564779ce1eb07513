/** An organization's pets and plugins on this computer. */
export { type AskTeams, TeamApiError } from './api/exchange';
export {
  createTeamService,
  type TeamMembership,
  type TeamService,
  type TeamServiceDeps,
} from './team-service';
