/*
 * Draws a team's pets as a grid of cards, with their number beside the heading. It keeps no state
 * of its own: the pets and the sprite layouts both come in as props, and each card joins the two
 * by the pet's id. An empty list still gets the heading with a 0, and a line saying that there are
 * none.
 */
import type { PetSpriteLayout } from '../../../protocol/atlas';
import type { TeamsSnapshot } from '../../../protocol/teams';
import { useI18n } from '../app/i18n';
import { PetImage } from '../kit/PetImage';
import { PetSpriteFrame } from '../kit/PetSpriteFrame';
import { Pill } from '../kit/Pill';
import { installedSpritesheetUrl } from '../kit/pet-images';

export function TeamPetsGrid(props: {
  pets: TeamsSnapshot['teamPets'];
  layouts: ReadonlyMap<string, PetSpriteLayout>;
}) {
  const { t } = useI18n();
  const { pets, layouts } = props;
  return (
    <section className="team-part" data-team-pets>
      <header>
        <h2>
          {t('teams.pets.title')} <Pill tone="slate">{pets.length}</Pill>
        </h2>
        <p className="hint">{t('teams.pets.description')}</p>
      </header>
      {pets.length === 0 && <p className="team-none">{t('teams.pets.none')}</p>}
      <ul className="card-grid">
        {pets.map(({ id, displayName }) => {
          // The map may have no layout for a pet. Then its card falls back to PetImage without a
          // source, so that the name and id still appear with something in the picture's place.
          const spriteLayout = layouts.get(id);
          return (
            <li key={id} className="glass card team-pet">
              <div className="pet-tile">
                {spriteLayout ? (
                  <PetSpriteFrame
                    src={installedSpritesheetUrl(id)}
                    label={displayName}
                    spriteLayout={spriteLayout}
                    size="mini"
                  />
                ) : (
                  <PetImage src={undefined} alt={displayName} debugLabel={`${id}:team`} />
                )}
              </div>
              <div className="card-words of-one-size">
                <h3 title={displayName}>{displayName}</h3>
                <code>{id}</code>
                <div className="badges">
                  <Pill>{t('teams.managed')}</Pill>
                </div>
              </div>
            </li>
          );
        })}
      </ul>
    </section>
  );
}
