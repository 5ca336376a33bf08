import { REGIONS, rewriteOutside } from '../links/protectRegions'
import { maskSecretsInText } from './detectSecrets'

/** A text for whoever reads it outside its chat, masked as the chat shows it: an address without its key leads nowhere. */
export const withoutSecrets = (text: string): string =>
  rewriteOutside(text, [REGIONS.link, REGIONS.address], maskSecretsInText)
