/*
 * Passes the session's state and a selection of its actions to components through a React context.
 */
import { createContext, useContext } from 'react'
import type { AccountSession, SessionState } from './AccountSession'

type SessionActions = Pick<
  AccountSession,
  | 'login'
  | 'logout'
  | 'smsLogin'
  | 'wechatLogin'
  | 'wechatBindPhone'
  | 'wechatLoginAndBind'
  | 'clearSession'
  | 'enterOfflineMode'
  | 'leaveOfflineMode'
  | 'setUser'
>

export interface AuthContextValue extends SessionState, SessionActions {
  isAuthenticated: boolean
}

/**
 * The default is null so that `useAuth` can detect a missing provider and throw, instead of
 * returning a session that does nothing.
 */
export const AuthContext = createContext<AuthContextValue | null>(null)

/** The current session, and the functions for signing in and out. */
export function useAuth(): AuthContextValue {
  const value = useContext(AuthContext)
  if (!value) throw new Error('useAuth must be used within an AuthProvider')
  return value
}
