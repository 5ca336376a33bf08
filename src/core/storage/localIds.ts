/** The id of a record that has no server id yet: "local_", the time, "_" and nine base-36 characters. */
export const generateLocalId = (): string =>
  `local_${Date.now()}_${Array.from({ length: 9 }, () => Math.floor(Math.random() * 36).toString(36)).join('')}`

export const isLocalId = (id: string): boolean => id.startsWith('local_')
