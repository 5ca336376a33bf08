/** Labels above a field have a lighter font than labels beside one. */
export const FIELD_LABEL = 'text-sm leading-5.5 font-normal'
