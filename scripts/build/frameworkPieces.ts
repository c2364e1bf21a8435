import { readFileSync } from 'node:fs'
import { analyze } from 'eslint-scope'
import { parse } from 'espree'
import type { Plugin } from 'vite'

const FRAMEWORK = /@dcloudio\/uni-h5\/dist\/uni-h5\.es\.js$/
/** Runs at every start, whatever the pages use. */
const START = 'piece-start.js'

/**
 * The framework's browser half is one file, so every page would wait for the map, the video player and the pickers
 * that other pages use: 370 kB, packed 128. This takes the file apart by who needs what; the bundler then puts each piece where its users are.
 */
export function frameworkPieces(): Plugin {
  const pieces = new Map<string, string>()
  return {
    name: 'framework-pieces',
    apply: 'build',
    enforce: 'pre',
    resolveId(source, importer = '') {
      const id = importer.slice(0, importer.lastIndexOf('/')) + source.slice(1)
      return pieces.has(id) ? { id, moduleSideEffects: source.endsWith(START) } : undefined
    },
    load(id) {
      if (process.env.UNI_PLATFORM !== 'h5' || !FRAMEWORK.test(id)) return pieces.get(id)
      const files = takeApart(readFileSync(id, 'utf8'))
      for (const [name, code] of files) pieces.set(id.replace('uni-h5.es.js', name), code)
      return { code: files.get('')!, moduleSideEffects: true }
    },
  }
}

/** What the framework's own code reads as globals, beside `uni`. */
const GLOBALS = ['getApp', 'getCurrentPages', 'UniServiceJSBridge', 'UniViewJSBridge']

/** A statement at the top of the file; `with` are those that can't stand in another file. */
interface Statement { start: number, text: string, kind: string, with: Set<Statement>, needs: Set<Statement>, wantedBy: Set<string> }

/** The module as files: '' exports what it did, the others hold the statements that the same exports need. */
export function takeApart(code: string): Map<string, string> {
  const program = parse(code, { ecmaVersion: 2022, sourceType: 'module', range: true })
  const starts: number[] = []
  const statements = program.body.map(({ type: kind, range: [start, end] }): Statement => {
    starts.push(start)
    const statement: Statement = { start, text: code.slice(start, end), kind, with: new Set(), needs: new Set(), wantedBy: new Set() }
    statement.with.add(statement)
    return statement
  })
  const at = (place: number) => {
    let [low, high] = [0, starts.length - 1]
    while (low < high) {
      const middle = (low + high + 1) >> 1
      if (starts[middle]! <= place) low = middle
      else high = middle - 1
    }
    return statements[low]!
  }
  const isDeclaration = ({ kind }: Statement) => /^(Variable|Function|Class)/.test(kind)
  const isOwn = ({ kind }: Statement) => !/^(Im|Ex)port/.test(kind)

  const exported = program.body.flatMap(({ type, specifiers = [] }) => (type === 'ExportNamedDeclaration' ? specifiers : []))
    .map(({ local, exported }) => ({ local: local.name, name: exported.name }))
  const localOf = new Map(exported.map(({ local, name }) => [name, local]))

  const [outside, inside] = analyze(program, { ecmaVersion: 2022, sourceType: 'module' }).scopes
  const owners = new Map<string, Statement>()
  for (const variable of inside!.variables) {
    const owner = at(variable.defs[0]!.name.range[0])
    if (!isOwn(owner)) continue
    owners.set(variable.name, owner)
    for (const reference of variable.references) {
      const [start] = reference.identifier.range
      const user = at(start)
      if (user === owner || !isOwn(user)) continue
      user.needs.add(owner)
      // A variable can only be written where it stands, and what is added to a prototype belongs to its class.
      const adds = !isDeclaration(user) && user.text.startsWith(`${variable.name}.prototype`)
      if (reference.isWrite() || adds) {
        const together = new Set([...owner.with, ...user.with])
        for (const one of together) one.with = together
      }
    }
  }

  // The module calls itself by its global names; the pieces have to name what they need.
  for (const { identifier } of outside!.through.toReversed()) {
    const [start, end] = identifier.range
    const method = identifier.name === 'uni' ? /^\.(\w+)/.exec(code.slice(end, end + 60))?.[1] : undefined
    const local = localOf.get(method ?? (GLOBALS.includes(identifier.name) ? identifier.name : ''))
    const [user, owner] = [at(start), owners.get(local ?? '')]
    if (!local || !owner || !isOwn(user)) continue
    if (user !== owner) user.needs.add(owner)
    const [from, to] = [start - user.start, end - user.start + (method ? method.length + 1 : 0)]
    user.text = user.text.slice(0, from) + local + user.text.slice(to)
  }

  const want = (statement: Statement, name: string) => {
    if (statement.wantedBy.has(name)) return
    for (const one of statement.with) one.wantedBy.add(name)
    for (const one of statement.with) for (const needed of one.needs) want(needed, name)
  }
  // "uni" is a record of everything, which no page touches as a whole.
  for (const { local, name } of exported) if (name !== 'uni' && owners.has(local)) want(owners.get(local)!, name)
  for (const statement of statements) {
    if (isOwn(statement) && !isDeclaration(statement) && !statement.wantedBy.size) want(statement, START)
  }

  const names = new Map<string, string>()
  const fileOf = (statement: Statement) => {
    if (statement.wantedBy.has(START)) return START
    const users = [...statement.wantedBy].sort().join()
    if (!names.has(users)) names.set(users, `piece-${names.size}.js`)
    return names.get(users)!
  }
  const pieces = group(statements.filter(isOwn), fileOf)
  const variablesOf = group([...owners.keys()], name => owners.get(name)!)
  const imports = statements.filter(({ kind }) => kind === 'ImportDeclaration').map(({ text }) => text)
  const files = new Map<string, string>()
  for (const [file, own] of pieces) {
    const needed = new Set(own.flatMap(({ needs }) => [...needs]).filter(statement => fileOf(statement) !== file))
    files.set(file, [
      ...imports,
      ...[...needed].map(statement => `import { ${variablesOf.get(statement)!.join(', ')} } from './${fileOf(statement)}'`),
      ...own.map(({ text }) => text),
      `export { ${own.flatMap(statement => variablesOf.get(statement) ?? []).join(', ')} }`,
    ].join('\n'))
  }
  files.set('', [
    ...imports,
    `import './${START}'`,
    ...exported.map(({ local, name }) => {
      const owner = owners.get(local)
      return owner ? `export { ${local} as ${name} } from './${fileOf(owner)}'` : `export { ${local} as ${name} }`
    }),
  ].join('\n'))
  return files
}

function group<Key, Value>(values: Value[], keyOf: (value: Value) => Key): Map<Key, Value[]> {
  const groups = new Map<Key, Value[]>()
  for (const value of values) groups.set(keyOf(value), [...groups.get(keyOf(value)) ?? [], value])
  return groups
}
