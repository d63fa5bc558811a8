import type { Locator, Page } from 'playwright-core'
import { vi } from 'vitest'

/** A document that still slides in doesn't hear the key: people press again. */
export async function closeDocument(page: Page, behind: Locator): Promise<void> {
  await vi.waitFor(
    async () => {
      await page.keyboard.press('Escape')
      await behind.click({ trial: true, timeout: 2000 })
    },
    { timeout: 30_000 },
  )
}
