/**
 * The rooms of the house, top to bottom. Imports go down this list, never up, and never in a circle.
 * `docs/architecture.md` tells what each room is for.
 */
const rooms = [
  'app',
  'sign-in',
  'settings',
  'digest',
  'glintcards',
  'whisperkind',
  'listening',
  'library',
  'lists',
  'reading',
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

/** Features may use one another in either direction, as long as no circle arises. */
const features = rooms.slice(rooms.indexOf('sign-in'), rooms.indexOf('content-frame'))

const rank = (room) => (features.includes(room) ? rooms.indexOf(features[0]) : rooms.indexOf(room))

const onlyDown = rooms
  .map((room) => ({ room, above: rooms.filter((other) => rank(other) < rank(room)) }))
  .filter(({ above }) => above.length > 0)
  .map(({ room, above }) => ({
    name: `${room}-imports-only-down`,
    severity: 'error',
    from: { path: `^src/${room}/` },
    to: { path: `^src/(${above.join('|')})/` },
  }))

export default {
  forbidden: [
    ...onlyDown,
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
      from: { path: '^src/(content-frame|reading-page|ui/themes)/' },
      to: {
        path: '^src/(ui|search|documents|syncing|store|database|platform)/|node_modules/(react|react-native|expo)[^/]*/',
        pathNot: '^src/(ui/themes|platform/crashReporter)/',
        dependencyTypesNot: ['type-only'],
      },
    },
    {
      name: 'server-and-app-are-strangers',
      severity: 'error',
      from: { path: '^(src|server)/' },
      to: { path: '^(src|server)/', pathNot: '^$1/' },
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
