/** What the server says of the user's private space, as seen from this device. */
export interface VaultStatus {
  /** False while only the login password opens it. */
  enabled: boolean
  methods: string[]
  /** "android": where a fingerprint may open it. */
  biometricAvailable?: string
  biometricEnabled?: boolean
  /** The server holds the master key wrapped for this device. */
  hasBiometricKey?: boolean
  /** PEM */
  biometricPublicKey?: string | null
  /** How many files lie in it. */
  privacyFileCount?: number
  /** Messages that show some of them say something too. */
  hasWords?: boolean
}
