import { REGIONS, rewriteOutside } from '../links/protectRegions'
import { maskSecretsInText } from './detectSecrets'

/** Masks the secrets of a text outside its chat. URLs stay complete, because they don't work without their keys. */
export const withoutSecrets = (text: string): string =>
  rewriteOutside(text, [REGIONS.link, REGIONS.address], maskSecretsInText)
