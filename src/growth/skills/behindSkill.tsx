import type { ComponentType } from 'react'
import { SkillRouteGuard } from './SkillRouteGuard'

/** For a main page or a segment of one: the address may be another's while they stay. */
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
