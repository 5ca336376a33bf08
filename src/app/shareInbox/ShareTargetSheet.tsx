/*
 * Offers two destinations for shared files and reports the user's choice. The sheet keeps no state
 * and is rendered open, so its parent must stop rendering it once a destination is set.
 */
import { Button } from '@/ui/form/Button'
import { VelmorineAssistant, VelmorineNote } from '@/ui/icons/brandIcons'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import type { ShareDestination } from './shareDrafts'

interface ShareTargetSheetProps {
  onSelect: (destination: ShareDestination) => void
  /**
   * Runs for the button and for the sheet's own closing. `ShareInbox` ignores it once a
   * destination is set, which keeps the drafts.
   */
  onCancel: () => void
}

/** Asks once where shared files should go. */
export const ShareTargetSheet = ({ onSelect, onCancel }: ShareTargetSheetProps) => (
  <BottomSheet
    open
    onClose={onCancel}
    title="分享到"
    footer={
      <Button variant="secondary" className="flex-1" onClick={onCancel}>
        取消
      </Button>
    }
  >
    <ListGroup>
      <ListRow
        icon={<VelmorineNote />}
        title="随记"
        description="存到随记待发送，稍后确认后发出"
        onClick={() => onSelect('notes')}
      />
      <ListRow
        icon={<VelmorineAssistant />}
        title="助理聊天"
        description="发给助理，直接围绕它对话"
        onClick={() => onSelect('chat')}
      />
    </ListGroup>
  </BottomSheet>
)
