import { create } from 'zustand'
import { endsWithSession } from '@/core/session/sessionEnd'
import type { VaultTransferKind } from '../api/VaultApi'

/** How far the files are that are being encrypted or taken out. By itself it loads nothing of the private space. */
export interface VaultTransferState {
  running: boolean
  kind: VaultTransferKind | null
  /** Of this run. */
  total: number
  completed: number
  failed: number
  currentName: string | null
  /** In words. */
  currentStage: string | null
  /** How much of the current file is done, from 0 to 1. */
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

/** Of the whole run. */
export const vaultTransferPercent = ({ total, completed, currentProgress }: VaultTransferState): number =>
  total ? Math.min(100, Math.round(((completed + currentProgress) / total) * 100)) : 0

export const vaultTransferTitle = ({ kind }: VaultTransferState): string =>
  kind === 'release' ? '正在移出隐私空间' : '正在加密到隐私空间'

/** The notice that tells the same on all other pages. */
export const NOTICE = 'vault-transfer'
