/** The state of the user's private space, as the server reports it for this device. */
export interface VaultStatus {
  /** False if the space has no PIN or pattern and is unlocked with the login password. */
  enabled: boolean
  methods: string[]
  /** "android" if the space can be unlocked by fingerprint. */
  biometricAvailable?: string
  biometricEnabled?: boolean
  /** The server has the master key, encrypted for this device. Without it, a fingerprint can't unlock the space. */
  hasBiometricKey?: boolean
  /** The phone's public signing key, in the PEM format. */
  biometricPublicKey?: string | null
  /** Number of files in the space. */
  privacyFileCount?: number
  /** True if deleting all files of the space may also delete text in chat messages. The app then warns the user. */
  hasWords?: boolean
}
