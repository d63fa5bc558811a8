/*
 * Shows one of three things for a document: a round placeholder while it loads, the favicon of its
 * site, or a drawing for its category. DocumentIcon tries them in that order and hands over to
 * CategoryIcon when there is no favicon, when it failed to load, or when the document is a file.
 * CategoryIcon also works alone, but then the caller has to give the colour.
 */
import { View } from 'react-native'
import { Category } from '#/foundations/documents/documentEnums'
import { isYouTubeUrl } from '#/foundations/documents/documentPredicates'
import { ArticleIcon, BookIcon, EmailIcon, PdfIcon, TweetIcon, VideoIcon } from '#/ui/icons/icons'
import { Picture } from '#/ui/Picture'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import { useTheme } from '#/ui/theming'
import { useBrokenPicture } from '#/ui/useBrokenPicture'

interface CategoryIconProps {
  category: Category
  iconColor: string
  /** Of the document. */
  sourceUrl?: string | null
  size?: number
}

interface DocumentIconProps extends Omit<CategoryIconProps, 'iconColor'> {
  iconColor?: string
  faviconUrl?: string | null
  loading?: boolean
}

const ICONS: Partial<Record<Category, Drawing>> = {
  [Category.Email]: EmailIcon,
  [Category.EPUB]: BookIcon,
  [Category.PDF]: PdfIcon,
  [Category.Tweet]: TweetIcon,
  [Category.Video]: VideoIcon,
}

/** The icon of the site that a document is from, else one for its kind. */
export function DocumentIcon({
  category,
  faviconUrl,
  iconColor,
  sourceUrl,
  loading = false,
  size = 16,
}: DocumentIconProps) {
  const theme = useTheme()
  const [isBroken, onError] = useBrokenPicture(faviconUrl)
  const box = { width: size, height: size }

  if (loading) {
    return <View style={[box, { borderRadius: 50, backgroundColor: theme.backgroundTertiary }]} />
  }
  // Books and PDFs keep the drawing of their kind even when a favicon is given.
  const isFile = category === Category.EPUB || category === Category.PDF
  if (faviconUrl && !isFile && !isBroken) {
    return <Picture key={faviconUrl} uri={faviconUrl} style={box} onError={onError} />
  }
  return (
    <CategoryIcon
      category={category}
      iconColor={iconColor ?? theme.iconSecondary}
      sourceUrl={sourceUrl}
      size={size}
    />
  )
}

export function CategoryIcon({ category, iconColor, sourceUrl, size = 16 }: CategoryIconProps) {
  // A category without an entry in ICONS is decided by the address: a YouTube link gets the video
  // icon, while another address, an empty one or none gives the article icon.
  const icon = ICONS[category] ?? (sourceUrl && isYouTubeUrl(sourceUrl) ? VideoIcon : ArticleIcon)
  return (
    <SvgIcon
      svg={icon}
      color={iconColor}
      width={size}
      height={size}
      style={icon === ArticleIcon ? { marginLeft: -2 } : undefined}
    />
  )
}
