/** The PIN or the pattern that unlocks the space. Only one of them is in use. */
export type VaultSecret = { passcode: string } | { pattern: string }

/** The text of a secret. The key that encrypts the master key is derived from it. */
export function secretText(secret: VaultSecret | { accountPassword: string }): string {
  if ('passcode' in secret) return secret.passcode
  return 'pattern' in secret ? secret.pattern : secret.accountPassword
}

/** The name of the method in `VaultStatus.methods`. */
export const secretMethod = (secret: VaultSecret): string => ('passcode' in secret ? 'passcode' : 'pattern')
