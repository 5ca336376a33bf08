import { writeFile } from 'node:fs/promises'
import { promisify } from 'node:util'
import { brotliCompress } from 'node:zlib'
import type { Plugin } from 'vite'

interface Graph {
  getModuleInfo: (id: string) => { importedIds: string[]; code: string | null } | null
}

/**
 * Each row becomes one file: these modules, and everything of the app that they import. A module that several rows need
 * goes into the file of the first one.
 */
const FILES: Record<string, string[]> = {
  kit: ['core/text/messageOf.ts', 'ui/form/unlessComposing.ts'],
  home: ['home/HomePage.tsx'],
  // The code that reads the records on the device. The composer already accepts text before this file is loaded.
  records: ['localdata/queryCache/useLocalFirstQuery.ts', 'chat/engine/voiceMessages/voiceDatabase.ts'],
  sheets: ['ui/overlays/BottomSheet.tsx'],
  login: ['auth/login/LoginPage.tsx'],
  // The sidebar of phones and other parts around the page. They load after the first page is shown.
  frame: [
    'shell/drawer/MobileSidebar.tsx',
    'appearance/AppearanceSyncHost.tsx',
    'shell/palette/CommandPaletteHost.tsx',
  ],
  // What the home page shows next, and what its buttons open.
  messages: [
    'chat/screen/messages/ConversationMessages.tsx',
    'chat/screen/messages/selection/ShareSelectionBar.tsx',
    'chat/screen/actions/MessageActionBar.tsx',
    'chat/screen/composer/QuoteAndSuggestions.tsx',
    'chat/screen/composer/offers/ClipboardOffer.tsx',
    'chat/screen/composer/offers/ScreenshotHint.tsx',
    'chat/readAloud/ReadAloudBar.tsx',
    'chat/engine/send/sendAttachmentBatch.ts',
    'chat/engine/send/sendVideoMessage.ts',
    'services/uploads/mediaUploads.ts',
    'chat/screen/composer/editor/BigEditor.tsx',
    'chat/screen/composer/attach/PendingAttachmentStrip.tsx',
    'media/picker/ImagePicker.tsx',
    'ui/sheets/ActionMenuSheet.tsx',
  ],
  // The cards of the home page, above the conversation.
  day: ['home/day/DayCards.tsx', 'home/day/StreakDays.tsx'],
}

/**
 * All icons are exported by a single module, so the import graph doesn't say which file needs which icon. The names in
 * the imports do.
 */
function iconsOf(id: string, graph: Graph): string[] {
  const { importedIds = [], code } = graph.getModuleInfo(id) ?? {}
  const library = importedIds.find((imported) => imported.includes('/lucide-react/'))
  const names = /import\s*\{([^}]*)\}\s*from\s*["']lucide-react["']/.exec(code ?? '')?.[1]
  const all = library && graph.getModuleInfo(library)?.code
  if (!names || !all) return []
  return names.split(',').flatMap((name) => {
    const [icon] = name.trim().split(/\s/)
    const file = new RegExp(`\\bas ${icon}\\b[^}]*\\}\\s*from\\s*["']\\./(icons/[^"']+)`).exec(all)?.[1]
    return file ? [library.replace(/[^/]*$/, file)] : []
  })
}

const FIRST = new Set(['index', 'icons', ...Object.keys(FILES)])

/**
 * Puts the code of the first pages into a few files. Otherwise the bundler would split the code that several pages
 * share into many small files. The home page would need two hundred of them, and on a slow phone each additional file
 * takes as much time as 20 KB more code.
 */
export function bundleGroups(): Plugin {
  let sources = ''

  /** All modules of the app that load with `roots`. The bundler adds their libraries itself. */
  const loadedWith = (roots: readonly string[], graph: Graph): Set<string> => {
    const loaded = new Set(roots.map((root) => sources + root))
    for (const id of loaded) {
      if (!id.startsWith(sources)) continue
      for (const imported of graph.getModuleInfo(id)?.importedIds ?? [])
        if (imported.startsWith(sources)) loaded.add(imported)
      iconsOf(id, graph).forEach((icon) => loaded.add(icon))
    }
    return loaded
  }

  const files = Object.entries(FILES).map(([name, roots], at, { length }) => {
    let modules: Set<string> | undefined
    const nameOf = (id: string, graph: Graph) => ((modules ??= loadedWith(roots, graph)).has(id) ? name : null)
    return { name: nameOf, debugName: name, priority: length - at }
  })

  return {
    name: 'bundle-groups',
    apply: 'build',
    configResolved: ({ root }) => void (sources = `${root}/src/`),
    outputOptions: (options) => ({
      ...options,
      codeSplitting: {
        groups: [
          { name: 'app', tags: ['$initial'], priority: 10 },
          ...files,
          { name: 'icons', test: /lucide-react/, priority: 0 },
        ],
      },
    }),
    /** Compressed during the build, files are a fifth smaller than when a server compresses them for each request. */
    async writeBundle({ dir }, bundle) {
      const pack = async (name: string, text: string | Uint8Array) =>
        writeFile(`${dir}/${name}.br`, await promisify(brotliCompress)(text))
      await Promise.all(
        Object.values(bundle).map(async (file) => {
          if (file.type === 'chunk') return FIRST.has(file.name) && pack(file.fileName, file.code)
          return file.fileName.endsWith('.css') && pack(file.fileName, file.source)
        }),
      )
    },
  }
}
