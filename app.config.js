const opens = (...data) => ({ action: 'VIEW', category: ['BROWSABLE', 'DEFAULT'], data })

function toLinkFilter(origin) {
  const { protocol, hostname, port } = new URL(origin)
  const place = { scheme: protocol.slice(0, -1), host: hostname, ...(port && { port }) }
  return { ...opens(place), autoVerify: true }
}

/** Adds to `app.json` what depends on the settings of a build (`buildSettings.ts` reads the same). */
module.exports = ({ config }) => ({
  ...config,
  android: {
    ...config.android,
    intentFilters: [
      // The app's own scheme stands here too: other icons get these filters, and no others.
      opens({ scheme: config.scheme }, { scheme: 'feed' }),
      toLinkFilter(process.env.EXPO_PUBLIC_WEB_APP_ORIGIN || config.extra.webAppOrigin),
      toLinkFilter(process.env.EXPO_PUBLIC_SECOND_WEB_ORIGIN || config.extra.secondWebOrigin),
    ],
  },
})
