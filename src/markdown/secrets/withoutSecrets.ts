import { REGIONS, rewriteOutside } from '../links/protectRegions'
import { maskSecretsInText } from './detectSecrets'

/** Masks the secrets in a text, but not those in links and URLs, because a masked URL wouldn't work. */
export const withoutSecrets = (text: string): string =>
  rewriteOutside(text, [REGIONS.link, REGIONS.address], maskSecretsInText)
