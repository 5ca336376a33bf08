/*
 * Checks that the button follows `isAuthenticated` and not the mere presence of a user: the
 * context here still holds one.
 */
import { render, screen } from '@testing-library/react'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import type { SharedWorkoutPlan } from '@/services/WorkoutApi'
import { SharedWorkoutPreview } from './SharedWorkoutPreview'

test('a user whose session has expired has to sign in before importing a course', () => {
  const auth = { user: { id: 'u1' }, isAuthenticated: false } as unknown as AuthContextValue
  const plan = { title: '跑后拉伸', steps: [] } as unknown as SharedWorkoutPlan
  render(
    <AuthContext value={auth}>
      <SharedWorkoutPreview plan={plan} token="k9" />
    </AuthContext>,
  )
  // `getByRole` throws when no button has this name, so the query itself is the assertion.
  screen.getByRole('button', { name: '登录后导入' })
})
