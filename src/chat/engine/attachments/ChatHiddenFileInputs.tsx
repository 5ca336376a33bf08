import type { ChatAttachments } from './useChatAttachments'

/** The system's file dialogs, which the composer's buttons open. */
export const ChatHiddenFileInputs = ({ pending }: { pending: ChatAttachments }) => (
  <>
    <input
      ref={pending.fileInputRef}
      type="file"
      accept="image/*,video/*"
      multiple
      hidden
      aria-label="选择图片或视频"
      onChange={pending.handleFileChange}
    />
    <input
      ref={pending.fileInputRefForFile}
      type="file"
      multiple
      hidden
      aria-label="选择文件"
      onChange={pending.handleFileChange}
    />
  </>
)
