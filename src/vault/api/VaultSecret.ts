/** The secret that opens the space; exactly one. */
export type VaultSecret = { passcode: string } | { pattern: string }

/** What the user has typed or drawn, to lock the master key with. */
export function secretText(secret: VaultSecret | { accountPassword: string }): string {
  if ('passcode' in secret) return secret.passcode
  return 'pattern' in secret ? secret.pattern : secret.accountPassword
}

/** As the space's status names it. */
export const secretMethod = (secret: VaultSecret): string => ('passcode' in secret ? 'passcode' : 'pattern')
