const { cp } = require('node:fs/promises')
const { join } = require('node:path')
const { withDangerousMod } = require('expo/config-plugins')

/**
 * Puts the folders of `public/` that `app.json` names into the package, whatever their files are. Pages in
 * web views find them under `file:///android_asset/<folder>/`.
 */
module.exports = (config, { folders }) =>
  withDangerousMod(config, [
    'android',
    async (modConfig) => {
      const { projectRoot, platformProjectRoot } = modConfig.modRequest
      for (const folder of folders) {
        const target = join(platformProjectRoot, 'app/src/main/assets', folder)
        await cp(join(projectRoot, 'public', folder), target, { recursive: true })
      }
      return modConfig
    },
  ])
