/*
 * Lists what can be done with one image as rows, each tied to a function of imageExport that takes
 * the image's address.
 */
import {
  copyImageToClipboard,
  saveImageToCameraRoll,
  shareImage,
} from '#/reading/annotationBar/imageExport'
import { CopyIcon, DownloadIcon, ShareIcon } from '#/ui/icons/icons'
import { ListItem } from '#/ui/list/ListItem'
import { SvgIcon } from '#/ui/SvgIcon'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

/**
 * The text is also the React key of its row, so no two rows may share one.
 */
const ROWS = [
  { text: 'Save to Photos', icon: DownloadIcon, run: saveImageToCameraRoll },
  { text: 'Share', icon: ShareIcon, run: shareImage },
  { text: 'Copy', icon: CopyIcon, run: copyImageToClipboard },
]

/** Rows for the list of a sheet. */
export function ImageActions({ imageUrl }: { imageUrl: string }) {
  const theme = useTheme()
  // With an empty address the rows stay listed but get no press handler. The promise can be
  // dropped, since these functions catch their own failures and show a toast.
  return ROWS.map(({ text, icon, run }) => (
    <ListItem key={text} onPress={imageUrl ? () => void run(imageUrl) : undefined}>
      <SheetThemedText size={17} style={{ flex: 1 }}>
        {text}
      </SheetThemedText>
      <SvgIcon svg={icon} color={theme.iconSecondary} />
    </ListItem>
  ))
}
