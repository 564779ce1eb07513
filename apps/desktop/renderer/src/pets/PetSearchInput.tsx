import type { ComponentProps } from 'react';
import { useI18n } from '../app/i18n';
import { withRing } from '../kit/focus-ring';

export function PetSearchInput(properties: ComponentProps<'input'>) {
  const { t } = useI18n();
  const placeholder = t('pets.search.placeholder');
  return (
    <input
      type="search"
      className="search"
      placeholder={placeholder}
      aria-label={placeholder}
      onKeyDown={event => {
        if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
        // Past all filters, to the first pet that was found. The key itself would press what it comes to.
        event.preventDefault();
        document.querySelector<HTMLElement>('.pet-card button:enabled')?.focus(withRing);
      }}
      {...properties}
    />
  );
}
