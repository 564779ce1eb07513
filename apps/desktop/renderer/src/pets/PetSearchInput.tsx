import type { ComponentProps } from 'react';
import { useI18n } from '../app/i18n';

export function PetSearchInput(properties: ComponentProps<'input'>) {
  const { t } = useI18n();
  const placeholder = t('pets.search.placeholder');
  return (
    <input
      type="search"
      className="search"
      placeholder={placeholder}
      aria-label={placeholder}
      {...properties}
    />
  );
}
