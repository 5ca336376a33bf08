import { AppActivityStore } from '@/core/activity/AppActivityStore'
import { isNotFound } from '@/core/http/ApiError'
import { getStoredToken } from '@/core/http/httpCore'
import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'
import { queued } from '@/core/http/writes'
import { appLogger } from '@/core/log/appLogger'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { runExclusive } from '@/core/storage/runExclusive'
import { onAppearanceChange, onAppearanceRefresh, type AppearanceChange } from '@/shell/theme/appearanceBus'
import type { CustomTheme } from '@/shell/theme/applyThemeToDocument'
import { themeLibraryApi } from '@/shell/theme/themeLibrary'
import { useThemeStore } from '@/shell/theme/themeStore'
import { earlyToast } from '@/ui/overlays/earlyToast'
import {
  changedLook,
  currentAppearance,
  DEFAULT_APPEARANCE,
  resetAppearanceOwner,
  sameAppearance,
  showAppearance,
  type AppearanceSettings,
} from './accountAppearance'

/** Changes on this device that the account doesn't have yet. */
interface PendingChanges {
  theme?: Partial<AppearanceSettings>
  companion?: string
}

interface AppearanceRecord {
  theme: AppearanceSettings | null
  companion: string | null
}

/** Reads and writes the user's companion, which is stored separately from the theme. */
export interface CompanionChoice {
  /** Undefined if the user has not chosen a companion on this device. */
  read: (userId: string) => string | undefined
  write: (userId: string, id: string) => void
  normalize: (id: unknown) => string
}

const APPEARANCE = '/users/me/appearance'

interface AppearanceSyncOptions {
  companions: CompanionChoice
  /** Whether the server has confirmed the session. Otherwise changes are only stored for later. */
  isConfirmed: boolean
}

/**
 * Keeps the appearance of a user the same on this device and in the account. Changes on this device are visible at
 * once.
 */
export function createAppearanceSync(userId: string, token: string, options: AppearanceSyncOptions) {
  resetAppearanceOwner(userId)
  return new AppearanceSync(userId, token, options)
}

class AppearanceSync {
  private readonly controller = new AbortController()
  private readonly companions: CompanionChoice
  private readonly pendingKey: string
  private readonly subscriptions: (() => void)[]
  /** Pending changes that the browser could not store. */
  private notStored: PendingChanges = {}
  /** The appearance of this device. It is sent once, if the account has none yet. */
  private initial: PendingChanges | undefined
  private isRunning = false
  private wantsRerun = false
  private wantsReread = false
  private hasReportedFailure = false

  constructor(
    private readonly userId: string,
    private readonly token: string,
    private readonly options: AppearanceSyncOptions,
  ) {
    this.companions = options.companions
    this.pendingKey = `velmorine:appearance-pending:${userId}`
    const look = currentAppearance()
    const companion = this.companions.read(userId)
    this.initial = {
      ...(!sameAppearance(look, DEFAULT_APPEARANCE) && { theme: look }),
      ...(companion !== undefined && { companion: this.companions.normalize(companion) }),
    }
    this.subscriptions = [
      onAppearanceChange((change) => this.noteChange(change)),
      onAppearanceRefresh((reread) => {
        if (!this.isLive) return
        this.wantsReread ||= reread
        this.syncSoon()
      }),
    ]
  }

  readonly dispose = (): void => {
    this.controller.abort()
    this.subscriptions.forEach((stop) => stop())
  }

  private get isLive(): boolean {
    return !this.controller.signal.aborted && getStoredToken() === this.token
  }

  /** All tabs share the pending changes: if a tab is closed before it has sent its own, another one sends them. */
  private get pending(): PendingChanges {
    return { ...readPending(this.pendingKey), ...this.notStored }
  }

  private noteChange(change: AppearanceChange): void {
    if (!this.isLive) return
    const { theme } = this.pending
    if (change.kind === 'theme')
      this.keepPending({ ...this.pending, theme: { ...theme, ...changedLook(change.parts) } })
    else if (change.ownerId && change.ownerId !== this.userId) return
    else this.keepPending({ ...this.pending, companion: this.companions.normalize(this.companions.read(this.userId)) })
    this.syncSoon()
  }

  private syncSoon(): void {
    if (this.isRunning) this.wantsRerun = true
    else void this.refresh()
  }

  readonly refresh = async (): Promise<void> => {
    const { foreground, online } = AppActivityStore.getSnapshot()
    const canSend = this.options.isConfirmed && foreground && online && navigator.onLine
    if (!this.isLive || !canSend || this.isRunning) return
    this.isRunning = true
    const reread = this.wantsReread
    this.wantsReread = false
    try {
      await runExclusive(`appearance:${this.userId}`, () => this.exchange(reread))
      this.hasReportedFailure = false
    } catch (failure) {
      if (this.isLive) this.reportFailure(failure, reread)
    } finally {
      this.isRunning = false
    }
    if (!this.wantsRerun) return
    this.wantsRerun = false
    await this.refresh()
  }

  private async exchange(reread: boolean): Promise<void> {
    if (!this.isLive) return
    const sent = this.pending
    let record = Object.keys(sent).length ? await this.sendChanges(sent) : await this.load()
    if (!this.isLive) return
    // Settings that the user has changed again during the request still have to be sent.
    const { theme, companion } = this.pending
    this.keepPending({
      ...(theme && JSON.stringify(theme) !== JSON.stringify(sent.theme) && { theme }),
      ...(companion && companion !== sent.companion && { companion }),
    })
    const first = {
      ...(!record.theme && !this.pending.theme && this.initial?.theme && { theme: this.initial.theme }),
      ...(!record.companion &&
        !this.pending.companion &&
        this.initial?.companion && { companion: this.initial.companion }),
    }
    this.initial = undefined
    if (Object.keys(first).length) record = await this.send({ ...first, initialize: true })
    await this.show(record, reread)
  }

  /** The server replaces the whole `theme`, so its unchanged settings are filled in from the account. */
  private async sendChanges({ theme: changed, ...others }: PendingChanges): Promise<AppearanceRecord> {
    if (!changed) return this.send(others)
    const { theme } = await this.load()
    return this.send({ ...others, theme: { ...DEFAULT_APPEARANCE, ...(theme ?? this.initial?.theme), ...changed } })
  }

  private send = async (body: object): Promise<AppearanceRecord> =>
    unwrapData(await queued.PATCH<AppearanceRecord>(APPEARANCE, { body, signal: this.controller.signal }))

  private load = async (): Promise<AppearanceRecord> =>
    unwrapData(
      await typedApiClient.GET<AppearanceRecord>(APPEARANCE, { cache: 'no-store', signal: this.controller.signal }),
    )

  private async show({ theme, companion }: AppearanceRecord, reread: boolean): Promise<void> {
    if (!this.isLive) return
    const own = this.companions.read(this.userId)
    const chosen = this.companions.normalize(companion)
    if (!this.pending.companion && chosen !== own && (companion !== null || own !== undefined))
      this.companions.write(this.userId, chosen)

    const remote = { ...DEFAULT_APPEARANCE, ...theme }
    const isKnown = sameAppearance(remote, currentAppearance()) && !(reread && remote.customThemeId)
    if (this.pending.theme || isKnown) return
    const custom = await this.resolveTheme(remote.customThemeId, reread)
    if (!this.isLive || this.pending.theme) return
    const glass = remote.customGlass ?? custom?.spec.glass
    showAppearance(remote, custom && { ...custom, spec: { ...custom.spec, glass: glass ?? true } })
  }

  private async resolveTheme(id: string | null, reread: boolean): Promise<CustomTheme | null> {
    if (!id) return null
    const { custom } = useThemeStore.getState()
    if (!reread && custom?.id === id && custom.userId === this.userId) return custom
    try {
      return { ...(await themeLibraryApi.getTheme(id, this.controller.signal)), userId: this.userId }
    } catch (failure) {
      if (isNotFound(failure)) return null
      throw failure
    }
  }

  private reportFailure(failure: unknown, reread: boolean): void {
    this.wantsReread ||= reread
    appLogger.warnUnlessTransient('[appearance] 账户外观同步失败', failure)
    if (this.hasReportedFailure || !Object.keys(this.pending).length) return
    this.hasReportedFailure = true
    earlyToast.error('外观暂未同步', { description: '已在本机生效，稍后自动重试。' })
  }

  private keepPending(pending: PendingChanges): void {
    const hasSome = Object.keys(pending).length > 0
    const isKept = !hasSome || keyValueStore.write(this.pendingKey, JSON.stringify(pending))
    if (!hasSome) keyValueStore.remove(this.pendingKey)
    this.notStored = isKept ? {} : pending
  }
}

function readPending(key: string): PendingChanges {
  try {
    const stored: unknown = JSON.parse(keyValueStore.read(key) ?? '')
    if (!stored || typeof stored !== 'object' || Array.isArray(stored)) return {}
    const { theme, companion } = stored as PendingChanges
    return { ...(theme && { theme }), ...(companion && { companion }) }
  } catch {
    return {}
  }
}
