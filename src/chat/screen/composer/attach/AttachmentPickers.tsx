import { useEffect, type ChangeEvent } from 'react'
import { FOLDERS_UNSUPPORTED } from '@/chat/engine/attachments/pickFolder'
import type { ChatAttachments } from '@/chat/engine/attachments/useChatAttachments'
import { MAX_ATTACHMENTS_PER_SEND } from '@/chat/engine/chatConstants'
import type { useSelectedSkills } from '@/chat/skills/useSelectedSkills'
import { buildDirectoryTree } from '@/services/uploads/folders/DirectoryTree'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { lazySheet } from '@/ui/overlays/lazySheet'
import { drivePicker } from './drivePicker'

const ImagePicker = lazySheet(async () => (await import('@/media/picker/ImagePicker')).ImagePicker)
const ChatSkillsSheet = lazySheet(async () => (await import('@/chat/skills/ChatSkillsSheet')).ChatSkillsSheet)

interface AttachmentPickersProps {
  attachments: ChatAttachments
  skills: ReturnType<typeof useSelectedSkills>
}

/** The dialogs behind the entries of the "+" menu: the system's file dialogs and the app's own pickers. */
export function AttachmentPickers({ attachments, skills }: AttachmentPickersProps) {
  const { openSource, close } = attachments
  // Loaded in advance, so that photos can be chosen offline too.
  useEffect(() => ImagePicker.preload(), [])
  /** Returns the chosen files, and resets the input so that the same files can be chosen again. */
  const chosen = ({ target }: ChangeEvent<HTMLInputElement>): File[] => {
    const files = [...(target.files ?? [])]
    target.value = ''
    return files
  }
  const takeFolder = (files: File[]) => {
    if (files.some(({ webkitRelativePath }) => webkitRelativePath)) attachments.addDirectory(buildDirectoryTree(files))
    else if (files.length) earlyToast.info(FOLDERS_UNSUPPORTED)
  }
  return (
    <>
      <input
        ref={attachments.folderInput}
        type="file"
        hidden
        aria-label="选择文件夹"
        {...{ webkitdirectory: '' }}
        onChange={(event) => takeFolder(chosen(event))}
      />
      <input
        ref={attachments.fileInput}
        type="file"
        multiple
        hidden
        aria-label="选择文件"
        onChange={(event) => attachments.addPicked(chosen(event))}
      />
      {(openSource === 'album' || openSource === 'camera') && (
        <ImagePicker
          key={openSource}
          open
          initialMode={openSource === 'camera' ? 'camera' : 'gallery'}
          acceptVideo
          maxSelect={MAX_ATTACHMENTS_PER_SEND}
          onClose={close}
          onConfirm={attachments.addFromAlbum}
        />
      )}
      {openSource === 'drive' && drivePicker.Sheet && (
        <drivePicker.Sheet onClose={close} onConfirm={attachments.addReferences} />
      )}
      {openSource === 'skills' && <ChatSkillsSheet skills={skills} onClose={close} />}
    </>
  )
}
