/** Captions that stand alone above their field are set lighter than those beside one. */
export const FIELD_LABEL = 'text-sm leading-5.5 font-normal'
