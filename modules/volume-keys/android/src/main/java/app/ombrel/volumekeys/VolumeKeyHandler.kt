package app.ombrel.volumekeys

import android.view.KeyEvent
import expo.modules.core.interfaces.ReactActivityHandler

/** Hears the keys of the activity. One that it answers with true doesn't reach the system. */
internal object VolumeKeyHandler : ReactActivityHandler {
  private val buttons = mapOf(KeyEvent.KEYCODE_VOLUME_UP to "up", KeyEvent.KEYCODE_VOLUME_DOWN to "down")

  @Volatile
  var listener: ((String) -> Unit)? = null

  override fun onKeyDown(keyCode: Int, event: KeyEvent?): Boolean {
    val button = buttons[keyCode] ?: return false
    val tell = listener ?: return false
    // A key that is held repeats many times a second; it is still one press.
    if (event == null || event.repeatCount == 0) tell(button)
    return true
  }

  // Else the system would play its sound for the new volume.
  override fun onKeyUp(keyCode: Int, event: KeyEvent?): Boolean = listener != null && keyCode in buttons
}
