/** What plays makes room for the microphone. A player that nobody has opened yet need not be loaded for that. */
interface Player {
  suspendForRecording: () => void
  resumeFromRecording: () => void
}

let playerOf: (() => Player) | undefined

export const registerPlayer = (player: () => Player): void => void (playerOf = player)

export const suspendPlayer = (): void => playerOf?.().suspendForRecording()
export const resumePlayer = (): void => playerOf?.().resumeFromRecording()
