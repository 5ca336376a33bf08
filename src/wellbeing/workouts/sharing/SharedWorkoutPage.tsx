import { WorkoutApi } from '@/services/WorkoutApi'
import { VelmorineWorkout } from '@/ui/icons/brandIcons'
import { PublicLinkFrame } from '@/ui/page/PublicLinkFrame'
import { SharedWorkoutPreview } from './SharedWorkoutPreview'

/** A shared course, which signed-in users can import. */
export const SharedWorkoutPage = () => (
  <PublicLinkFrame
    title="课程分享"
    mark={<VelmorineWorkout size={56} strokeWidth={1} />}
    offline="课程分享需要联网后才能查看；联网后可重新打开该分享链接。"
    read={WorkoutApi.getSharedPlan}
  >
    {(plan, token) => <SharedWorkoutPreview plan={plan} token={token} />}
  </PublicLinkFrame>
)
