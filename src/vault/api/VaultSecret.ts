/** The PIN or the pattern that unlocks the space. Only one of them is in use. */
export type VaultSecret = { passcode: string } | { pattern: string }

/** The text from which the key for the master key's envelope is derived. */
export function secretText(secret: VaultSecret | { accountPassword: string }): string {
  if ('passcode' in secret) return secret.passcode
  return 'pattern' in secret ? secret.pattern : secret.accountPassword
}

/** The name of the method in `VaultStatus.methods`. */
export const secretMethod = (secret: VaultSecret): string => ('passcode' in secret ? 'passcode' : 'pattern')
