/**
 * These values are part of the format of stored keys and files. If one changes, existing data can't be decrypted any
 * more.
 */
export const VAULT_CONSTANTS = {
  VAULT_CHUNK_SIZE: 1_048_576,
  VAULT_HEADER_SIZE: 22,
  VAULT_MAGIC: 'VLMV1',
  VAULT_FILE_KEY_BYTES: 32,
  VAULT_TAG_BYTES: 16,
  VAULT_KDF_ITERATIONS: 600_000,
  VAULT_MASTER_KEY_BYTES: 32,
  VAULT_CIPHER_CHUNK_SIZE: 1_048_592,
  VAULT_PART_FLUSH_BYTES: 5_242_880,
} as const
