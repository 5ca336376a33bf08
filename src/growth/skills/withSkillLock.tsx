import type { ComponentType } from 'react'
import { SkillRouteGuard } from './SkillRouteGuard'

/**
 * Locks a main page or its tab. The address doesn't tell which skill is needed, because main pages stay mounted while
 * another page is open.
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
