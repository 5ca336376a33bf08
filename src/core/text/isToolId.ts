const ID = /^[\w-]+$/

/** Arguments of the assistant's tools come from a model: an id is checked before it leads anywhere. */
export const isToolId = (value: unknown, longest: number): value is string =>
  typeof value === 'string' && value.length <= longest && ID.test(value)
