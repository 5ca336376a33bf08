/*
 * Switches between the list of mixes and the editor for one of them. Both work on the mix that is
 * current in the store: opening a mix for editing first applies it there, the editor receives the
 * resulting selection, and saving reads it back from the store. The tab and the category are held
 * here, so they outlast the switch between the two views.
 */
import { useState } from 'react'
import { toast } from 'sonner'
import { useShallow } from 'zustand/shallow'
import { WHITE_NOISE_SOUNDS } from '../sounds/catalogue'
import { mixName, type WhiteNoisePreset } from '../sounds/mixes'
import { selectedSounds, useWhiteNoiseStore } from '../useWhiteNoiseStore'
import { WhiteNoiseMixEditor } from './WhiteNoiseMixEditor'
import { WhiteNoiseMixList, type MixTab } from './WhiteNoiseMixList'
import { WhiteNoisePlayBar } from './WhiteNoisePlayBar'

/** The list of mixes or the editor for one, with the play bar below. The parent must have a fixed height. */
export function WhiteNoiseMixer() {
  // `selectedSounds` builds a new array on each call. The shallow comparison of its elements
  // avoids a render when only a volume or the playback state changes.
  const selected = useWhiteNoiseStore(useShallow(({ sounds }) => selectedSounds(sounds)))
  const [tab, setTab] = useState<MixTab>('recommended')
  const [categoryId, setCategoryId] = useState(WHITE_NOISE_SOUNDS[0]!.id)
  /** The id of the mix in the editor, or "new" for one that isn't saved yet. */
  const [editedId, setEditedId] = useState<string>()
  const { applySoundMix, savePreset, updatePreset } = useWhiteNoiseStore.getState()

  const edit = ({ id, sounds }: WhiteNoisePreset) => {
    // Replaces the current mix and starts playback, because the editor has no copy of its own to
    // work on.
    applySoundMix(sounds)
    setEditedId(id)
  }
  const save = () => {
    // The store ignores a save without sounds silently, so the user is told here.
    if (!selected.length) return void toast.info('请先选择声音再保存组合')
    // The name follows the sounds, so an edited mix is renamed: 细雨+雷声 without its thunder becomes
    // 细雨.
    const name = mixName(selected)
    if (editedId === 'new') {
      savePreset(name)
      toast.success(`组合「${name}」已保存`)
      return
    }
    updatePreset(editedId!, name)
    toast.success(`组合「${name}」已更新`)
    setEditedId(undefined)
  }
  return (
    <div className="flex min-h-0 grow flex-col">
      {editedId === undefined ? (
        <WhiteNoiseMixList
          tab={tab}
          onTabChange={setTab}
          selected={selected}
          onCreate={() => setEditedId('new')}
          onEdit={edit}
        />
      ) : (
        <WhiteNoiseMixEditor
          isNew={editedId === 'new'}
          categoryId={categoryId}
          onCategoryChange={setCategoryId}
          selected={selected}
          onBack={() => setEditedId(undefined)}
          onSave={save}
        />
      )}
      <WhiteNoisePlayBar hasSounds={selected.length > 0} />
    </div>
  )
}
