/** The name of a stored place. Coordinates and words such as "null" are none. */
export function cleanPlaceText(location: string | null | undefined): string {
  const text = location?.trim() ?? ''
  return /^(?:null|undefined|none|nil|nan|n\/a|na|-?\d+\.\d+\s*[,，]\s*-?\d+\.\d+)$/i.test(text) ? '' : text
}

export const usePlaceName = cleanPlaceText
