/**
 * Marks that people write without thinking of markdown, each behind its character before: `2*3*4`, `138****5678`,
 * `^_^`, `(*^▽^*)`, `好~~~`.
 */
export const AS_WRITTEN =
  /\d\*+(?=\d)|[\^<>=@.。;￣╯╰-]_(?=[\^<>=@.。;￣╯╰-])|[(（]\*(?=[\^>≧￣])|[\^<≦￣]\*(?=[)）])|[^~]~{3,}/g
