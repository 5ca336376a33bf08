import { readAuthSession } from '@/auth/sessionRecord'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { applyThemeToDocument, type CustomTheme } from './applyThemeToDocument'
import { DEFAULT_THEME_ID, isBuiltinThemeId } from './builtinThemes'
import { normalizeThemeSpec } from './themeFormat'
import type { ThemeState } from './themeStore'

/**
 * Corrects a stored appearance: removes unknown values, and a custom theme that doesn't belong to the signed-in user.
 */
export function restoreAppearance(state: ThemeState): void {
  if (typeof document === 'undefined') return
  const userId = readAuthSession()?.user.id ?? null
  state.theme = isBuiltinThemeId(state.theme) ? state.theme : DEFAULT_THEME_ID
  state.glass = state.glass !== false
  if (state._appearanceOwnerId === undefined) state._appearanceOwnerId = userId ?? onboardingOwnerId()
  state.custom = ownTheme(state.custom, userId)
  state.previous = null
  applyThemeToDocument(state.custom, state.theme, state.glass)
  // If the stored record is damaged, zustand replaces the store's content by `state` after this function, and the
  // effect of `setHasHydrated` is lost. So the flag is also set on `state` itself.
  state._hasHydrated = true
  state.setHasHydrated(true)
}

function ownTheme(custom: CustomTheme | null, userId: string | null): CustomTheme | null {
  if (!custom || !userId || custom.userId !== userId) return null
  try {
    return { ...custom, spec: normalizeThemeSpec(custom.spec) }
  } catch {
    return null
  }
}

function onboardingOwnerId(): string | null {
  try {
    const record = JSON.parse(keyValueStore.read('velmorine-onboarding-completed') ?? 'null') as Record<string, unknown>
    const { ownerId } = (record.state ?? record) as { ownerId?: string }
    return ownerId ?? null
  } catch {
    return null
  }
}
