import { create } from 'zustand'
import { endsWithSession } from '@/core/session/sessionEnd'
import type { VaultTransferKind } from '../api/VaultApi'

/**
 * The progress of files that are moved into or out of the private space. A module of its own, so that pages can show it
 * without loading the code of the private space.
 */
export interface VaultTransferState {
  running: boolean
  kind: VaultTransferKind | null
  /** Number of files in this run. */
  total: number
  completed: number
  failed: number
  currentName: string | null
  /** What is being done with the current file, as a text for the user. */
  currentStage: string | null
  /** The progress of the current file, from 0 to 1. */
  currentProgress: number
}

export const IDLE: VaultTransferState = {
  running: false,
  kind: null,
  total: 0,
  completed: 0,
  failed: 0,
  currentName: null,
  currentStage: null,
  currentProgress: 0,
}

export const useVaultTransferState = create<VaultTransferState>()(() => IDLE)
endsWithSession(useVaultTransferState)

/** The progress of the whole run in percent. */
export const vaultTransferPercent = ({ total, completed, currentProgress }: VaultTransferState): number =>
  total ? Math.min(100, Math.round(((completed + currentProgress) / total) * 100)) : 0

export const vaultTransferTitle = ({ kind }: VaultTransferState): string =>
  kind === 'release' ? '正在移出隐私空间' : '正在加密到隐私空间'

/** The id of the toast that shows the progress on pages without a `VaultTransferCard`. */
export const NOTICE = 'vault-transfer'
