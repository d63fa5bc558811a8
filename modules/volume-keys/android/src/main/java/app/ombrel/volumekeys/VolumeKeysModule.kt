package app.ombrel.volumekeys

import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

private const val PRESS = "onPress"

/** Takes the volume keys over for as long as the app listens to them. */
class VolumeKeysModule : Module() {
  private val tellApp: (String) -> Unit = { button -> sendEvent(PRESS, mapOf("button" to button)) }

  override fun definition() = ModuleDefinition {
    Name("VolumeKeys")
    Events(PRESS)

    OnStartObserving(PRESS) { VolumeKeyHandler.listener = tellApp }
    OnStopObserving(PRESS) { giveKeysBack() }
    // A reload ends the app's listeners without removing them.
    OnDestroy { giveKeysBack() }
  }

  private fun giveKeysBack() {
    if (VolumeKeyHandler.listener === tellApp) VolumeKeyHandler.listener = null
  }
}
