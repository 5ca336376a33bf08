import { useLayoutEffect, useState, type ReactNode } from 'react'
import { useStore } from 'zustand'
import { AccountSession } from './AccountSession'
import { AuthContext } from './useAuth'

export function AuthProvider({ children }: { children: ReactNode }) {
  const [session] = useState(() => new AccountSession())
  const state = useStore(session.store)
  // Before the first paint, so that a signed-in user never sees the login page flash by.
  useLayoutEffect(() => session.start(), [session])

  const isAuthed = state.sessionStatus === 'online-authed' || state.sessionStatus === 'offline-authed'
  return (
    <AuthContext
      value={{
        ...state,
        isAuthenticated: state.user !== null && isAuthed,
        login: session.login,
        logout: session.logout,
        smsLogin: session.smsLogin,
        wechatLogin: session.wechatLogin,
        wechatBindPhone: session.wechatBindPhone,
        wechatLoginAndBind: session.wechatLoginAndBind,
        clearSession: session.clearSession,
        enterOfflineMode: session.enterOfflineMode,
        leaveOfflineMode: session.leaveOfflineMode,
        setUser: session.setUser,
      }}
    >
      {children}
    </AuthContext>
  )
}
