import { REGIONS, rewriteOutside } from '../links/protectRegions'
import { maskSecretsInText } from './detectSecrets'

/** Masks the secrets in a text, except in links and URLs, which wouldn't work without their keys. */
export const withoutSecrets = (text: string): string =>
  rewriteOutside(text, [REGIONS.link, REGIONS.address], maskSecretsInText)
