/**
 * The rooms of the house, top to bottom. Imports go down this list, never up, and never in a circle.
 * `docs/architecture.md` tells what each room is for.
 */
const rooms = [
  'other-clients',
  'app',
  'settings',
  'sign-in',
  'digest',
  'library',
  'lists',
  'reading',
  'listening',
  'whisperkind',
  'glintcards',
  'page-channel',
  'pdf-frame',
  'content-frame',
  'reading-page',
  'ui',
  'search',
  'documents',
  'syncing',
  'store',
  'database',
  'filters-compiler',
  'foundations',
  'platform',
]

/**
 * Each room gets one rule against imports from the rooms listed before it, so a room's place in
 * the list decides what it may import. For 'settings', third in the list, the forbidden pattern is
 * ^src/(other-clients|app)/. The first room has nothing above it and gets no rule. Unlike some
 * rules further down, these make no exception for types: a type-only import upwards is an error
 * too.
 */
const onlyDown = rooms
  .map((room, index) => ({ room, above: rooms.slice(0, index) }))
  .filter(({ above }) => above.length > 0)
  .map(({ room, above }) => ({
    name: `${room}-imports-only-down`,
    severity: 'error',
    from: { path: `^src/${room}/` },
    to: { path: `^src/(${above.join('|')})/` },
  }))

/**
 * In a pathNot, $1 stands for what the first group of the rule's own from.path matched. A file
 * under src/syncing/foreground/ may thus import from foreground, while background is open to it
 * for types only; in the last rule, a server file may reach server/ and src/foundations/text/. The
 * exceptions for 'type-only' depend on tsPreCompilationDeps, which keeps imports in view that are
 * gone after compilation. Files ending in .test.ts or .node.ts, or the same with .tsx, are left
 * out of the check altogether.
 */
export default {
  forbidden: [
    ...onlyDown,
    {
      name: 'every-room-has-its-place',
      comment: 'A new folder of src takes a place in the list of rooms.',
      severity: 'error',
      from: {},
      to: { path: '^src/', pathNot: `^src/(${rooms.join('|')})/` },
    },
    {
      name: 'the-halves-meet-at-the-gates',
      comment: 'Types may cross: they describe what goes through a gate.',
      severity: 'error',
      from: { path: '^src/syncing/(foreground|background)/' },
      to: {
        path: '^src/syncing/(foreground|background)/',
        pathNot: '^src/syncing/$1/',
        dependencyTypesNot: ['type-only'],
      },
    },
    {
      name: 'the-background-is-behind-its-gate',
      comment: 'Only the start-up sets it going.',
      severity: 'error',
      from: { path: '^src/', pathNot: '^src/(syncing/background/|syncing/register|app/start\\.)' },
      to: { path: '^src/syncing/background/', dependencyTypesNot: ['type-only'] },
    },
    {
      name: 'no-circles',
      severity: 'error',
      from: {},
      // Types vanish in the bundle, so they cannot make a circle at run time.
      to: { circular: true, viaOnly: { dependencyTypesNot: ['type-only'] } },
    },
    {
      name: 'the-page-script-stands-alone',
      comment: 'What runs in the reading page has no React Native, no store and no database.',
      severity: 'error',
      from: { path: '^src/(pdf-frame|content-frame|reading-page|ui/themes)/' },
      to: {
        path: '^src/(ui|search|documents|syncing|store|database|platform)/|node_modules/(react|react-native|expo)[^/]*/',
        pathNot: '^src/(ui/themes|platform/crashReporter)/|^src/platform/files/base64',
        dependencyTypesNot: ['type-only'],
      },
    },
    {
      name: 'server-and-app-are-strangers',
      comment:
        'But both read and write some texts in the same way: addresses, the lines of a PDF, notes of several versions.',
      severity: 'error',
      from: { path: '^(src|server)/' },
      to: {
        path: '^(src|server)/',
        pathNot: '^$1/|^src/foundations/text/',
      },
    },
  ],
  options: {
    tsConfig: { fileName: 'tsconfig.json' },
    tsPreCompilationDeps: true,
    doNotFollow: { path: 'node_modules' },
    exclude: { path: '\\.(test|node)\\.tsx?$' },
    enhancedResolveOptions: { extensions: ['.tsx', '.ts', '.js', '.json'] },
  },
}
