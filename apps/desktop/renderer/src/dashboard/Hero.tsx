/*
 * Draws the default pet on a meadow, with its name and a button that hands the change of pet to
 * the parent. A single flag picks the animation: it starts as a wave, and a timer turns it to idle
 * for as long as the component stays mounted.
 */
import { useEffect, useState } from 'react';
import type { DashboardSnapshot } from '../../../protocol/control-center';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { Meadow } from '../kit/Meadow';
import { PetSpriteFrame } from '../kit/PetSpriteFrame';
import { spriteStateAnimations } from '../kit/sprites';

/**
 * Two full rounds of the wave, taken from the sprite's own duration so that the greeting doesn't
 * stop halfway if that changes.
 */
const greetingMs = 2 * spriteStateAnimations.wave.durationMs;

/** The user's own pet at home. It waves to whoever comes in, then rests. */
export function Hero({ pet, onChangePet }: { pet: DashboardSnapshot['defaultPet']; onChangePet(): void }) {
  const { t } = useI18n();
  const [greeting, setGreeting] = useState(true);
  // No dependencies: the pet greets once per mount, and a refreshed snapshot doesn't make it wave
  // again. The cleanup drops the timer if the screen is left earlier.
  useEffect(() => {
    const timer = setTimeout(() => setGreeting(false), greetingMs);
    return () => clearTimeout(timer);
  }, []);

  return (
    <section className="hero" aria-labelledby="hero-name">
      <Meadow />
      <div className="hero-text">
        <p className="eyebrow">{t('dashboard.hero.eyebrow')}</p>
        <h2 id="hero-name">{pet.displayName}</h2>
        <p className="hero-description">{t('dashboard.hero.desc')}</p>
        <Button variant="secondary" size="compact" onClick={onChangePet}>
          {t('dashboard.hero.changePet')}
        </Button>
      </div>
      <div className="hero-pet">
        <PetSpriteFrame
          src={pet.previewSpriteUrl}
          label={pet.displayName}
          spriteLayout={pet.spriteLayout}
          state={greeting ? 'wave' : 'idle'}
        />
      </div>
    </section>
  );
}
