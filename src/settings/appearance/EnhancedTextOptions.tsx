/*
 * Builds the rows of the appearance sheet for one document. The category and useIsEnhancedTextMode
 * decide what shows: a PDF or an email gets a switch between its original look and the app's
 * typography, and the typography, pagination and e-ink rows follow only in the second case.
 * Pressing a row calls a document, settings or sheet action; changed values come back through the
 * hooks and globalState. The size settings pass through stepsOf, which turns a size table into
 * props for ReadingSettingSizePicker.
 */
import { setPaginatedModeForDoc } from '#/documents/documentActions'
import { useIsDocInPaginatedMode } from '#/documents/reading/paginatedMode'
import { togglePDFHtmlViewForDocument } from '#/documents/reading/pdfView'
import { isHarrowin } from '#/foundations/build/environmentFlags'
import { Category } from '#/foundations/documents/documentEnums'
import { isDocumentWithPagination } from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'
import {
  FontSizeNumberMobile,
  LineHeightNumberMobile,
  LineLengthNumberMobile,
} from '#/foundations/layout/typography'
import { SubMenu, type TshirtSize, TshirtSizeDisplayName } from '#/foundations/screenEnums'
import { isTablet } from '#/platform/isTablet'
import { setOriginalEmailView } from '#/reading/panels/actions/emailView'
import { PdfOptions } from '#/settings/appearance/PdfOptions'
import { ReadingSettingSizePicker } from '#/settings/appearance/ReadingSettingSizePicker'
import { useIsEnhancedTextMode } from '#/settings/appearance/useIsEnhancedTextMode'
import {
  ContinuousScrollIcon,
  FontSizeIcon,
  LineSpacingIcon,
  PagedScrollIcon,
  TextHeightIcon,
  TextWidthIcon,
  TypefaceIcon,
} from '#/settings/settingsIcons'
import { useMobileIsEinkModeEnabled } from '#/store/settings/displayModes'
import {
  setFontSize,
  setLineSpacing,
  setOmbrelHorizontalMargin,
  setOmbrelTextHeight,
} from '#/store/settings/readingSettings'
import {
  openEinkModeSubMenu,
  openExtraStyleSettingsSubMenu,
  openFontSettingsSubMenu,
  setMobileSubmenuOpen,
} from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { ChevronRightIcon, EReaderIcon, HomeSettingsIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { ListDivider } from '#/ui/list/ListDivider'
import { SvgIcon } from '#/ui/SvgIcon'
import { SettingsButton } from '#/ui/settings-rows/SettingsButton'
import { SettingsButtonBase } from '#/ui/settings-rows/SettingsButtonBase'
import { SettingsToggle } from '#/ui/settings-rows/SettingsToggle'
import { ChoiceItem } from '#/ui/sheet/ChoiceItem'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

/**
 * The fields that the rows and their helpers read. ReadingStyleSheet selects the same ones, so a
 * field added here must be added to its selection too, or the types no longer match.
 */
type StyledDocument = Pick<
  Document,
  'id' | 'source_specific_data' | 'category' | 'isPaginatedMode' | 'url'
>

/**
 * One options object shared by the actions of the size pickers.
 */
const BY_CLICK = { userInteraction: 'click' }

/** The rows of the appearance sheet that have an effect on this document. */
export function EnhancedTextOptions({ doc }: { doc: StyledDocument }) {
  // False for a PDF in its page view and for an email in its original styling. An EPUB is neither,
  // so this is true for it, and the typography rows show with no switch above them.
  const isEnhanced = useIsEnhancedTextMode(doc)
  const isPaged = useIsDocInPaginatedMode(doc)
  const isEinkMode = useMobileIsEinkModeEnabled()
  const toggleEmailView = async () => {
    // isEnhanced is the state before the press, so it equals the new value for the original view:
    // true means that the app's typography is showing and the original is to come. The sheet is
    // closed only after this has finished; a rejection here would leave it open.
    await setOriginalEmailView(doc, isEnhanced)
    await setMobileSubmenuOpen(SubMenu.StyleSettings, false)
  }
  return (
    <>
      {doc.category === Category.PDF ? (
        <List>
          <SettingsToggle
            title="Enhanced text mode"
            toggleValue={isEnhanced}
            onPress={() => void togglePDFHtmlViewForDocument(doc.id, !isEnhanced)}
          />
        </List>
      ) : null}
      {doc.category === Category.Email ? (
        <List>
          <SettingsToggle
            title="Original email styling"
            toggleValue={!isEnhanced}
            onPress={() => void toggleEmailView()}
          />
        </List>
      ) : null}
      {doc.category === Category.PDF && !isEnhanced ? <PdfOptions doc={doc} /> : null}
      {isEnhanced ? (
        <>
          <Typography isPaged={isPaged} />
          {isDocumentWithPagination(doc) ? <Pagination docId={doc.id} isPaged={isPaged} /> : null}
          <ListDivider label="E-ink settings" />
          <List>
            <SettingsButton
              title="E-ink mode"
              label={isEinkMode ? 'On' : 'Off'}
              icon={EReaderIcon}
              size="large"
              onPress={openEinkModeSubMenu}
            />
          </List>
        </>
      ) : null}
    </>
  )
}

/**
 * Partial, because a table may leave sizes out. stepsOf then offers no step for them, and shows an
 * empty text if such a size is the current one. The order in which a table lists its sizes becomes
 * the order of the picker's steps.
 */
type SizeTable = Partial<Record<TshirtSize, number | string>>

/** A picker's steps and what it shows, from the table of what the steps stand for. */
const stepsOf = (table: SizeTable, currentSize: TshirtSize, names: SizeTable = table) => ({
  keys: Object.keys(table) as TshirtSize[],
  currentSize,
  displayValue: String(names[currentSize] ?? ''),
})

/**
 * The settings are read from the mobile part of ombrelSettings, and each is written by its own
 * action. Text width is offered on tablets only; text height also needs paged mode and
 * isHarrowin() to be true. Both take their steps from LineLengthNumberMobile but show
 * TshirtSizeDisplayName, so the reader sees a size's name and not its number.
 */
function Typography({ isPaged }: { isPaged: boolean }) {
  const theme = useTheme()
  const settings = globalState(({ client }) => client.ombrelSettings.mobile)
  // Kept in a variable because the row adds a unit: its own displayValue stands after the spread
  // and replaces the one inside, so '20' would be shown as '20px'. Placed before the spread, it
  // would be overwritten.
  const fontSizes = stepsOf(FontSizeNumberMobile, settings.fontSize)
  return (
    <>
      <ListDivider label="Typography" />
      <List>
        <SettingsButtonBase
          title="Typeface"
          icon={TypefaceIcon}
          size="medium"
          onPress={openFontSettingsSubMenu}
        >
          <SheetThemedText secondary size={17}>
            {settings.font}
          </SheetThemedText>
          <SvgIcon svg={ChevronRightIcon} color={theme.iconPrimary} />
        </SettingsButtonBase>
        <ReadingSettingSizePicker
          settingName="Font size"
          icon={FontSizeIcon}
          {...fontSizes}
          displayValue={`${fontSizes.displayValue}px`}
          onChange={(size) => void setFontSize(size, BY_CLICK)}
        />
        <ReadingSettingSizePicker
          settingName="Line spacing"
          icon={LineSpacingIcon}
          {...stepsOf(LineHeightNumberMobile, settings.lineHeight)}
          onChange={(size) => void setLineSpacing(size, BY_CLICK)}
        />
        {isTablet ? (
          <ReadingSettingSizePicker
            settingName="Text width"
            icon={TextWidthIcon}
            {...stepsOf(LineLengthNumberMobile, settings.pageWidth, TshirtSizeDisplayName)}
            onChange={(size) => void setOmbrelHorizontalMargin(size, BY_CLICK)}
          />
        ) : null}
        {isTablet && isPaged && isHarrowin() ? (
          <ReadingSettingSizePicker
            settingName="Text height"
            icon={TextHeightIcon}
            {...stepsOf(LineLengthNumberMobile, settings.textHeight, TshirtSizeDisplayName)}
            onChange={(size) => void setOmbrelTextHeight(size, BY_CLICK)}
          />
        ) : null}
        <SettingsButton
          title="More style options"
          icon={HomeSettingsIcon}
          size="medium"
          onPress={openExtraStyleSettingsSubMenu}
        />
      </List>
    </>
  )
}

/**
 * Both choices show one flag, so exactly one is selected. Each press sends a fixed value and not a
 * toggle, so pressing the selected one asks again for the mode already on. The mode is set by
 * docId, unlike the typography settings above, which come from the shared ombrelSettings.
 */
const Pagination = ({ docId, isPaged }: { docId: string; isPaged: boolean }) => (
  <>
    <ListDivider label="Pagination" />
    <List>
      <ChoiceItem
        label="Continuous scroll"
        icon={ContinuousScrollIcon}
        isSelected={!isPaged}
        onPress={() => void setPaginatedModeForDoc(docId, false)}
      />
      <ChoiceItem
        label="Paged scroll"
        icon={PagedScrollIcon}
        isSelected={isPaged}
        onPress={() => void setPaginatedModeForDoc(docId, true)}
      />
    </List>
  </>
)
