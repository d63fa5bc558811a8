package app.ombrel.startlink

import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

/** The system keeps the link that began the app's screen, also for code that is loaded anew. */
class StartLinkModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("StartLink")

    Function("forget") {
      appContext.currentActivity?.intent?.setData(null)
      Unit
    }
  }
}
