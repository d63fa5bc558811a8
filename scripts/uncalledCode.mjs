/**
 * Names what nothing calls: it follows every declaration at the top of a file from where the programs begin.
 * Tests don't count as callers. What is kept for other clients lies in `src/other-clients`.
 */
import { relative } from 'node:path'
import ts from 'typescript'
import { root } from './workspace.mjs'

/**
 * Paths are relative to the root. All statements of a matching file count as used:
 * `server/main.ts` is an entry, `server/other.ts` is not.
 */
const ENTRIES =
  /^(index\.ts|server\/(main|threads\/watchWork)\.ts|src\/(content-frame|pdf-frame|glintcards\/canvas)\/main\.ts|src\/platform\/.*[wW]orker\.ts)$/
const CODE = /^(index\.ts$|src\/|server\/)/
/**
 * A file left out here is neither reported nor followed, so what only it uses is reported.
 * `src/lists/testLists.ts` falls out by its name.
 */
const NOT_CODE =
  /\.(test|generated|node)\.tsx?$|^src\/other-clients\/|\/(test[A-Z]|nodeDevice)\w*\.tsx?$/
/** The forms of one module for several devices: the bundler picks one. */
const FORM = /\.(web|native|android)\.tsx?$/

const { config } = ts.readConfigFile(`${root}/tsconfig.json`, ts.sys.readFile)
const { fileNames, options } = ts.parseJsonConfigFileContent(config, ts.sys, root)
const program = ts.createProgram(fileNames, options)
const checker = program.getTypeChecker()

const files = program
  .getSourceFiles()
  .map((file) => ({ file, path: relative(root, file.fileName) }))
  .filter(({ path }) => CODE.test(path) && !NOT_CODE.test(path))
const ownFiles = new Set(files.map(({ file }) => file))

/** The statement at the top of a file that a node stands in. */
function getStatement(node) {
  // A module taken as a whole, as by `import * as x`, is declared by its source file. That file
  // has no parent and comes back itself, so following it reaches what it declares by name.
  let statement = node
  while (statement.parent && !ts.isSourceFile(statement.parent)) statement = statement.parent
  return statement
}

const isDeclaration = (statement) =>
  ts.isFunctionDeclaration(statement) ||
  ts.isClassDeclaration(statement) ||
  ts.isVariableStatement(statement) ||
  ts.isInterfaceDeclaration(statement) ||
  ts.isTypeAliasDeclaration(statement) ||
  ts.isEnumDeclaration(statement) ||
  ts.isExportAssignment(statement)

/**
 * The symbol of an imported name is an alias declared by the import. Without this step a use would
 * lead to the import statement instead of the declaration in the other file.
 */
function resolve(symbol) {
  return symbol && symbol.flags & ts.SymbolFlags.Alias ? checker.getAliasedSymbol(symbol) : symbol
}

/**
 * One symbol can have several declarations, as overloads do, so all their statements are returned.
 * Those in libraries and tests drop out.
 */
const getStatementsOf = (symbol) =>
  (resolve(symbol)?.declarations ?? [])
    .filter((declaration) => ownFiles.has(declaration.getSourceFile()))
    .map(getStatement)

const getExports = (file) => {
  const module = checker.getSymbolAtLocation(file)
  return module ? checker.getExportsOfModule(module) : []
}

const live = new Set()
const waiting = []
/**
 * A statement is marked when it is queued, not when it is followed, so declarations that use each
 * other are queued once and the search ends.
 */
function reach(statement) {
  if (!live.has(statement)) {
    live.add(statement)
    waiting.push(statement)
    run(statement.getSourceFile())
  }
}

/** What a file does by itself happens as soon as anything of it is used. */
const running = new Set()
function run(file) {
  if (running.has(file)) return
  running.add(file)
  for (const statement of file.statements) {
    // An import without names is there for its effects, so the loaded file runs too. One with
    // names adds nothing until a name is used.
    if (ts.isImportDeclaration(statement) && !statement.importClause) {
      const loaded = checker.getSymbolAtLocation(statement.moduleSpecifier)?.valueDeclaration
      if (ownFiles.has(loaded)) run(loaded)
    } else if (
      !isDeclaration(statement) &&
      !ts.isImportDeclaration(statement) &&
      !ts.isExportDeclaration(statement)
    ) {
      reach(statement)
    }
  }
}

const withoutEnding = (path) => path.replace(/\.tsx?$/, '')
const otherForms = new Map()
for (const { file, path } of files.filter(({ path }) => FORM.test(path))) {
  const base = withoutEnding(path.replace(FORM, ''))
  otherForms.set(base, [...(otherForms.get(base) ?? []), file])
}

/**
 * If `share` in `src/a/share.ts` is reached, the export `share` of `share.web.ts` and
 * `share.native.ts` is reached too. Exports are matched by their exported names, so default
 * exports match as well.
 */
function reachOtherForms(statement) {
  const file = statement.getSourceFile()
  for (const form of otherForms.get(withoutEnding(relative(root, file.fileName))) ?? []) {
    const names = getExports(file)
      .filter((symbol) => getStatementsOf(symbol).includes(statement))
      .map(({ name }) => name)
    for (const symbol of getExports(form).filter(({ name }) => names.includes(name))) {
      for (const found of getStatementsOf(symbol)) reach(found)
    }
  }
}

function follow(node) {
  if (ts.isIdentifier(node)) {
    // In `{ name }` the identifier stands for the property as well as the variable; only this call
    // gives the variable.
    const symbol = ts.isShorthandPropertyAssignment(node.parent)
      ? checker.getShorthandAssignmentValueSymbol(node.parent)
      : checker.getSymbolAtLocation(node)
    for (const statement of getStatementsOf(symbol)) reach(statement)
  }
  // What is picked from `import('./x')` or an import type is not traced, so all exports of that
  // module count as used.
  const loaded = ts.isImportTypeNode(node)
    ? node.argument.literal
    : ts.isCallExpression(node) && node.expression.kind === ts.SyntaxKind.ImportKeyword
      ? node.arguments[0]
      : undefined
  if (loaded) {
    const module = checker.getSymbolAtLocation(loaded)
    for (const symbol of module ? checker.getExportsOfModule(module) : []) {
      for (const statement of getStatementsOf(symbol)) reach(statement)
    }
  }
  ts.forEachChild(node, follow)
}

for (const { file } of files.filter(({ path }) => ENTRIES.test(path))) {
  for (const statement of file.statements) reach(statement)
}
while (waiting.length > 0) {
  const statement = waiting.pop()
  reachOtherForms(statement)
  ts.forEachChild(statement, follow)
}

/** A capability of a device offers all that its interface names. */
const isPlatformForm = ({ path }) => /^src\/platform\/\w+\/index\./.test(path)

const uncalled = files
  .filter((file) => !isPlatformForm(file))
  .flatMap(({ file, path }) =>
    file.statements
      .filter((statement) => isDeclaration(statement) && !live.has(statement))
      .map((statement) => {
        const { line } = file.getLineAndCharacterOfPosition(statement.getStart())
        // `const a = 1, b = 2` is one statement and gives "a, b"; using either keeps both off the
        // list. An export without a name gives "default".
        const name =
          statement.name?.text ??
          statement.declarationList?.declarations.map(({ name }) => name.getText()).join(', ') ??
          'default'
        return `${path}:${line + 1} ${name}`
      }),
  )
console.log(
  [...uncalled, `${files.length} files, ${uncalled.length} declarations without a caller`].join(
    '\n',
  ),
)
// Finding no files fails too, so a pattern that matches nothing can't pass for a good result.
process.exit(uncalled.length === 0 && files.length > 0 ? 0 : 1)
