/*
 * Offers three ways to take the finished picture out of the app: clipboard, photo library and
 * share dialog. A press goes through `run`, which strips the data address down to its base64 part,
 * awaits the action and then tells the owner. Saving and sharing need a real file, so both go
 * through `withFile`, which removes it afterwards. Errors from an action surface in `run` and are
 * reported there.
 */
import { useRef } from 'react'
import { TouchableOpacity, View } from 'react-native'
import { createError } from '#/foundations/errors'
import { GlintcardModalStyles as styles } from '#/glintcards/modal/styles'
import { writeClipboardImage } from '#/platform/clipboard'
import { captureException } from '#/platform/crashReporter'
import { deleteFile, documentsDirectory, writeFileFromBase64 } from '#/platform/files'
import { savePicture } from '#/platform/photoLibrary'
import { shareFile } from '#/platform/share'
import { createToast } from '#/store/toasts'
import { CopyIcon, DownloadIcon, ShareIcon } from '#/ui/icons/icons'
import { maySavePictures } from '#/ui/maySavePictures'
import { SvgIcon } from '#/ui/SvgIcon'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { DARK_THEME } from '#/ui/themes/themes'

/**
 * The actions are function declarations further down, which are hoisted; as `const` arrows they
 * wouldn't exist yet when this array is built.
 */
const ITEMS = [
  { label: 'Copy', icon: CopyIcon, action: copy },
  { label: 'Save image', icon: DownloadIcon, action: save },
  { label: 'Share', icon: ShareIcon, action: share },
]

interface ShareMenuDropdownProps {
  base64ImageUrl: string
  /** When an action has ended. After a failure the menu stays, for another try. */
  onActionPressed: () => void
}

export function ShareMenuDropdown({ base64ImageUrl, onActionPressed }: ShareMenuDropdownProps) {
  // A ref changes at once, while state would let a second press through until the next render.
  const isBusy = useRef(false)
  const run = async (action: (base64: string) => Promise<void>) => {
    // A second press would delete the file under the first.
    if (isBusy.current) {
      return
    }
    isBusy.current = true
    try {
      // Cuts off everything up to the first comma: "data:image/png;base64,iVBO" becomes "iVBO".
      // Without a comma, `indexOf` gives -1 and the whole string is kept.
      await action(base64ImageUrl.slice(base64ImageUrl.indexOf(',') + 1))
      onActionPressed()
    } catch (error) {
      captureException(createError(error))
    } finally {
      // Released after a failure too, or the menu would stay deaf to another try.
      isBusy.current = false
    }
  }
  return (
    <View role="menu" style={styles.shareMenu}>
      {ITEMS.map(({ label, icon, action }) => (
        <TouchableOpacity
          key={label}
          role="menuitem"
          style={styles.shareItem}
          onPress={() => run(action)}
        >
          <SheetThemedText size={17}>{label}</SheetThemedText>
          <SvgIcon svg={icon} color={DARK_THEME.iconSecondary} />
        </TouchableOpacity>
      ))}
    </View>
  )
}

async function copy(base64: string): Promise<void> {
  await writeClipboardImage(base64)
  createToast({ content: 'Copied image to clipboard', category: 'default' })
}

async function save(base64: string): Promise<void> {
  // Without permission this ends quietly, with no toast. It still counts as an ended action, so
  // the menu closes.
  if (await maySavePictures()) {
    await withFile(`${Date.now()}.png`, base64, savePicture)
    createToast({ content: 'Saved image to photos', category: 'default' })
  }
}

function share(base64: string): Promise<void> {
  return withFile('quote.png', base64, (uri) => shareFile(uri, { mimeType: 'image/png' }))
}

/**
 * The file lives just as long as `use` runs. The `await` on it matters: returning the promise
 * directly would run the deletion while the file is still being read. Deletion is also tried when
 * writing has failed, as part of a file may be there.
 */
async function withFile(name: string, base64: string, use: (uri: string) => Promise<void>) {
  const uri = `${documentsDirectory}${name}`
  try {
    await writeFileFromBase64(uri, base64)
    await use(uri)
  } finally {
    await deleteFile(uri)
  }
}
