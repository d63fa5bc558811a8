const { mkdir, writeFile } = require('node:fs/promises')
const { join } = require('node:path')
const { AndroidConfig, withAndroidManifest, withDangerousMod } = require('expo/config-plugins')

const NAME = 'network_security_config'

const RULES_BY_VARIANT = {
  main: `<network-security-config>
  <base-config cleartextTrafficPermitted="false" />
  <domain-config cleartextTrafficPermitted="true">
    <domain includeSubdomains="false">127.0.0.1</domain>
    <domain includeSubdomains="false">localhost</domain>
  </domain-config>
</network-security-config>
`,
  // A debug build fetches its code from the bundler, under whichever address the computer has.
  debug: `<network-security-config>
  <base-config cleartextTrafficPermitted="true" />
</network-security-config>
`,
}

const withRules = (config) =>
  withDangerousMod(config, [
    'android',
    async (modConfig) => {
      for (const [variant, rules] of Object.entries(RULES_BY_VARIANT)) {
        const folder = join(modConfig.modRequest.platformProjectRoot, 'app/src', variant, 'res/xml')
        await mkdir(folder, { recursive: true })
        await writeFile(join(folder, `${NAME}.xml`), rules)
      }
      return modConfig
    },
  ])

/** Allows plain HTTP for the phone's own address only, where `adb reverse` puts the local server. */
module.exports = (config) =>
  withAndroidManifest(withRules(config), (manifestConfig) => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(manifestConfig.modResults)
    application.$['android:networkSecurityConfig'] = `@xml/${NAME}`
    return manifestConfig
  })
