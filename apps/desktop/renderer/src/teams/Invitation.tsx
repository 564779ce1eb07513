/** Who invites, and the name that this computer gets there. */
import { useId, useState } from 'react';
import type { TeamsSnapshot } from '../../../protocol/teams';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { GlassCard } from '../kit/GlassCard';
import { RefreshArrowsIcon } from '../kit/icons';
import { invitationProblem } from './invitation-problem';
import { Scene } from './Scene';
import { useTimestamp } from './timestamp';
import type { Teams } from './use-teams';

/**
 * Limits the field and stands as the second figure of its counter, so a name of 12 letters shows
 * 12/80. Both count UTF-16 units, by which many an emoji takes two.
 */
const longestName = 80;

/**
 * Only the typed name lives here; the facts come from the snapshot, and accepting, discarding and
 * refreshing are left to teams.
 */
export function Invitation({ snapshot, teams }: { snapshot: TeamsSnapshot; teams: Teams }) {
  const { t } = useI18n();
  const formatTimestamp = useTimestamp();
  const [name, setName] = useState('');
  const note = useId();
  // The name goes before the id, and the id steps in where there is no name. With the name Design
  // and the id org-1 the card reads "Design (org-1)", with the id alone just "org-1". If the
  // expiry is missing too, the whole list of facts is left out.
  const { pendingOrganizationId: id, pendingOrganizationName: organization } = snapshot;
  const { pendingEnrollmentExpiresAt: expiresAt } = snapshot;
  // An empty string means that nothing runs. Whichever action runs, the field and all three
  // buttons are locked, but only enrolling changes the words on the first.
  const isBusy = teams.running !== '';
  // Either undefined or the key of a text. It is worked out anew at each render with the time of
  // that moment, so each typed letter also checks again. A problem is shown above the form and
  // blocks accepting, while discarding and refreshing stay possible.
  const problem = invitationProblem(snapshot, Date.now());
  return (
    <>
      <Scene
        eyebrow={t('teams.invitation.eyebrow')}
        title={t('teams.invitation.title')}
        text={t('teams.invitation.description')}
      />
      <GlassCard className="team-card team-invitation">
        {(organization || id || expiresAt) && (
          <dl className="team-facts">
            {(organization || id) && (
              <div>
                <dt className="eyebrow">{t('teams.invitation.organization')}</dt>
                <dd>
                  <b>{organization || id}</b> {organization && id && <small>({id})</small>}
                </dd>
              </div>
            )}
            {expiresAt && (
              <div>
                <dt className="eyebrow">{t('teams.invitation.expires')}</dt>
                <dd>{formatTimestamp(expiresAt)}</dd>
              </div>
            )}
          </dl>
        )}
        {problem && (
          <p className="note note-orange team-problem" role="status">
            {t(problem)}
          </p>
        )}
        <form
          onSubmit={event => {
            // Without this the browser would submit the form itself and load the page anew.
            event.preventDefault();
            // Spaces around the name are cut off here, so " Desk " is sent as "Desk", although the
            // counter includes them. A name of nothing but spaces does not get this far: the
            // submit button is disabled then, and that stops the Enter key in the field as well.
            void teams.enroll(name.trim());
          }}
        >
          <div className="field">
            <label className="team-name" htmlFor="team-device-name">
              <span className="eyebrow">{t('teams.invitation.name')}</span>
              <small>
                {name.length}/{longestName}
              </small>
            </label>
            <input
              // biome-ignore lint/a11y/noAutofocus: it is the one thing to fill in here.
              autoFocus
              data-first
              id="team-device-name"
              className="text-field"
              maxLength={longestName}
              aria-describedby={note}
              placeholder={t('teams.invitation.nameExample')}
              disabled={isBusy}
              value={name}
              onChange={event => setName(event.target.value)}
            />
            <small id={note} className="hint">
              {t('teams.invitation.note')}
            </small>
          </div>
          <footer>
            <Button type="submit" disabled={isBusy || problem !== undefined || !name.trim()}>
              {t(teams.running === 'enroll' ? 'teams.invitation.accepting' : 'teams.invitation.accept')}
            </Button>
            <Button variant="secondary" disabled={isBusy} onClick={teams.discardInvitation}>
              {t('teams.invitation.discard')}
            </Button>
            <Button
              variant="secondary"
              icon={<RefreshArrowsIcon />}
              disabled={isBusy}
              onClick={teams.refresh}
            >
              {t('teams.invitation.refresh')}
            </Button>
          </footer>
        </form>
      </GlassCard>
    </>
  );
}
