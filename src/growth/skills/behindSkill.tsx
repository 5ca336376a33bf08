import type { ComponentType } from 'react'
import { SkillRouteGuard } from './SkillRouteGuard'

/**
 * Locks a main page or one of its tabs. The skill has to be named, because these stay mounted while the address belongs
 * to another page.
 */
export const behindSkill =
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
