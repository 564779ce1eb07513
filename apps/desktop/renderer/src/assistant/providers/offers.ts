/** Where models are. */
import { isLocalEndpoint } from '../../../../protocol/providers';

export const customTemplateId = 'custom';

/** Few people type how an address begins. */
export const withScheme = (address: string): string =>
  address.includes('://') ? address : `${isLocalEndpoint(address) ? 'http' : 'https'}://${address}`;
