declare module 'espree' {
  interface SyntaxNode {
    type: string
    range: [number, number]
    /** Of an export. */
    specifiers?: { local: { name: string }, exported: { name: string } }[]
  }

  export function parse(code: string, options: object): { body: SyntaxNode[] }
}

declare module 'eslint-scope' {
  interface Identifier { name: string, range: [number, number] }
  interface Reference { identifier: Identifier, isWrite(): boolean }
  interface Scope {
    variables: { name: string, defs: { name: Identifier }[], references: Reference[] }[]
    /** References that the scope doesn't resolve. */
    through: Reference[]
  }

  export function analyze(program: object, options: object): { scopes: Scope[] }
}
