import type { ComponentType } from 'react'
import { SkillRouteGuard } from './SkillRouteGuard'

/** For a segment of a main page, whose address says nothing of it. */
export const behindSkill =
  <Props extends object>(skillId: string, Pane: ComponentType<Props>): ComponentType<Props> =>
  (props) => (
    <SkillRouteGuard skillId={skillId}>
      <Pane {...props} />
    </SkillRouteGuard>
  )
