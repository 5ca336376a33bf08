import { blobToBase64 } from '../text/base64'

/**
 * Whether a file can contain scripts, as SVG and HTML can. If the user opened its object URL in a new tab, the scripts
 * would run with the app's origin and could read the token. So such a file gets a data URL, whose scripts can't read
 * anything of the app.
 */
export const canHoldScript = ({ type }: Blob): boolean => /\b(html|xml|xsl)\b/.test(type)

/** Creates a URL for these bytes. The caller must revoke it after use. */
export const createSafeObjectUrl = async (bytes: Blob): Promise<string> =>
  canHoldScript(bytes) ? `data:${bytes.type};base64,${await blobToBase64(bytes)}` : URL.createObjectURL(bytes)
