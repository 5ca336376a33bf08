const ID = /^[\w-]+$/

/** Checks an id in the arguments of an assistant's tool. A model writes these, so they can contain anything. */
export const isToolId = (value: unknown, longest: number): value is string =>
  typeof value === 'string' && value.length <= longest && ID.test(value)
