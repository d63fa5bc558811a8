const { getDefaultConfig } = require('expo/metro-config')

const config = getDefaultConfig(__dirname)

// Build settings are written into the compiled files: a build with others must not find these in the cache.
const buildSettings = Object.entries(process.env).filter(([name]) =>
  name.startsWith('EXPO_PUBLIC_'),
)
config.cacheVersion = JSON.stringify(buildSettings.sort())

// A module is run when something of it is first used, not when the app starts.
config.transformer.getTransformOptions = async () => ({
  transform: { experimentalImportSupport: true, inlineRequires: true },
})

module.exports = config
