/** The house's own lint rules: floors, lazy pages, code that may not arrive, no index files; and writes that say what they are. */
import { basename, dirname, parse, relative, resolve } from 'node:path'

const src = resolve(import.meta.dirname, '../src')
const low = 'core localdata services sync ui auth shell companion media markdown previews chat'.split(' ') // then features, then app
const height = (floor) => ({ app: 98, '..': 99 })[floor] ?? (low.indexOf(floor) + 1 || 50)
const catchFailure = 'lazyWithFallback lazyPage MobileSidebar MessageBox'.split(' ') // files that go on when code does not arrive

const create = (context) => {
  const home = relative(src, context.filename).split('/')[0]
  const check = (node) => {
    const name = String(node.source?.value)
    const isLazy = name === 'react' && node.specifiers?.some(({ imported }) => imported?.name === 'lazy')
    if (isLazy && !catchFailure.includes(parse(context.filename).name))
      context.report({
        node,
        message: 'Offline, lazy() takes the page down: use lazyWithFallback, lazySheet or lazyPage',
      })
    if (!/^(@\/|\.)/.test(name) || [node.importKind, node.exportKind].includes('type')) return
    const to = relative(src, resolve(dirname(context.filename), name.replace(/^@/, src)))
    const floor = to.split('/')[0]
    const message =
      height(floor) > height(home)
        ? `${home} must not import ${floor}`
        : home !== 'app' && /^[A-Z]\w*Page$/.test(basename(to))
          ? 'Only app loads pages'
          : /\Windex\.\w+$/.test(context.filename) && 'No index files'
    if (message) context.report({ node, message })
  }
  return { '[source]': check } // imports, re-exports, `import()`
}

const reads = /^(get|GET|setToken|setGlobalErrorHandler|baseUrl)/
const looks = 'writeOnce writeWithRetry retryUntilResponse sendToGroupOnce'.split(' ')

const createWrites = (context) => ({
  'MemberExpression[object.name=/^(apiClient|typedApiClient)$/]'(node) {
    if (!node.computed && reads.test(node.property.name)) return
    for (let up = node.parent; up; up = up.parent) if (looks.includes(up.callee?.name)) return
    const message =
      'Say what this write is, for its answer may be lost: sets, creates, queries or queued (core/http/writes.ts), or writeOnce'
    context.report({ node, message })
  },
})

export default { meta: { name: 'house' }, rules: { floors: { create }, writes: { create: createWrites } } }
