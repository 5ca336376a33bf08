import type { ComponentType } from 'react'
import { SkillRouteGuard } from './SkillRouteGuard'

/**
 * Locks a main page or its tab until the user has the skill. `skillId` can't be read from the address: main pages stay
 * mounted in the background, and the address is then that of another page.
 */
export const withSkillLock =
  <Props extends object>(
    skillId: string,
    Pane: ComponentType<Props>,
    place: 'page' | 'segment' = 'page',
  ): ComponentType<Props> =>
  (props) => (
    <SkillRouteGuard skillId={skillId} isSegment={place === 'segment'}>
      <Pane {...props} />
    </SkillRouteGuard>
  )
