import { AT_LEAST_FULL_HEIGHT } from '@/ui/page/PageRoot'
import { Spinner } from '@/ui/page/Spinner'

export const PluginPageSpinner = () => (
  <div className={`grid place-items-center ${AT_LEAST_FULL_HEIGHT}`}>
    <Spinner className="text-muted-foreground" />
  </div>
)
