/** `id` is the language's name in the syntax highlighter, `label` the name that users read. */
export interface CodeLanguage {
  id: string
  label: string
}

const LANGUAGES: readonly (readonly [id: string, label: string, extensions: string])[] = [
  ['javascript', 'JavaScript', 'js mjs cjs jsx'],
  ['typescript', 'TypeScript', 'ts mts cts tsx'],
  ['python', 'Python', 'py pyw pyi'],
  ['java', 'Java', 'java'],
  ['c', 'C', 'c h'],
  ['cpp', 'C++', 'cpp cc cxx hpp hh hxx'],
  ['csharp', 'C#', 'cs'],
  ['go', 'Go', 'go'],
  ['rust', 'Rust', 'rs'],
  ['ruby', 'Ruby', 'rb rake gemspec'],
  ['php', 'PHP', 'php'],
  ['swift', 'Swift', 'swift'],
  ['kotlin', 'Kotlin', 'kt kts'],
  ['scala', 'Scala', 'scala sc'],
  ['groovy', 'Groovy', 'groovy gradle'],
  ['dart', 'Dart', 'dart'],
  ['lua', 'Lua', 'lua'],
  ['r', 'R', 'r'],
  ['perl', 'Perl', 'pl pm'],
  ['bash', 'Shell', 'sh bash zsh fish ksh'],
  ['powershell', 'PowerShell', 'ps1 psm1 psd1'],
  ['dos', '批处理', 'bat cmd'],
  ['sql', 'SQL', 'sql'],
  ['json', 'JSON', 'json jsonc json5 webmanifest'],
  ['yaml', 'YAML', 'yaml yml'],
  ['xml', 'XML', 'xml xsl xslt xsd plist csproj props targets'],
  ['css', 'CSS', 'css'],
  ['scss', 'SCSS', 'scss sass'],
  ['less', 'Less', 'less'],
  ['ini', 'INI / TOML', 'ini toml cfg conf env editorconfig'],
  ['properties', 'Properties', 'properties'],
  ['diff', 'Diff', 'diff patch'],
  ['dockerfile', 'Dockerfile', 'dockerfile'],
  ['makefile', 'Makefile', 'mk mak'],
  ['nginx', 'Nginx', 'nginx'],
  ['protobuf', 'Protobuf', 'proto'],
  ['graphql', 'GraphQL', 'graphql gql'],
  ['plaintext', '纯文本', ''],
]

const byId = new Map(LANGUAGES.map(([id, label]) => [id, { id, label }]))
const byExtension = new Map(
  LANGUAGES.flatMap(([id, , extensions]) => extensions.split(' ').map((each) => [each, byId.get(id)!])),
)

/** Files whose language follows from their whole name. The first matching pattern counts. */
const NAMES: readonly (readonly [name: RegExp, id: string])[] = [
  [/^(docker|container)file(\..*)?$/i, 'dockerfile'],
  [/^(gnu)?makefile(\..*)?$/i, 'makefile'],
  [/^cmakelists\.txt$/i, 'makefile'],
  [/^jenkinsfile$/i, 'groovy'],
  [/^nginx\.conf$/i, 'nginx'],
  [/^go\.mod$/i, 'go'],
  [/^(gem|rake|vagrant|brew)file$/i, 'ruby'],
  [/^\.(prettierrc|eslintrc|babelrc|npmrc|yarnrc|nvmrc)$/i, 'ini'],
  [/^\.env(\..*)?$/i, 'ini'],
  [
    /^(\.(gitignore|gitattributes|gitmodules|dockerignore|eslintignore|prettierignore)|go\.sum|procfile)$/i,
    'plaintext',
  ],
]

export function detectCodeLanguage(path: string): CodeLanguage | undefined {
  const name = path.trim().replace(/^.*[\\/]/s, '')
  const named = NAMES.find(([pattern]) => pattern.test(name))
  if (named) return byId.get(named[1])
  const extension = /\.([^.]+)$/.exec(name)?.[1]
  return extension ? byExtension.get(extension.toLowerCase()) : undefined
}

export const isCodeFileName = (path: string): boolean => detectCodeLanguage(path) !== undefined
