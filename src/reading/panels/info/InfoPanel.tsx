/*
 * Shows what is known about the open document in one scrolling column, above a fixed footer that
 * opens the metadata editor. Values that other documents may share, such as an author, a tag, a
 * day or a language, can be pressed. Those presses all go through openList, which InfoPanel makes
 * and hands down: it builds a query from key and value, tells the owner and then navigates to the
 * list. Author and metadata rows without a value can't be pressed. The summary stands apart from
 * this and gets its text and progress from useSummary.
 */
import { useNavigation } from '@react-navigation/native'
import { isEqual } from 'lodash-es'
import { memo, type ReactNode, useState } from 'react'
import { ScrollView, StyleSheet, TouchableOpacity, View } from 'react-native'
import {
  getDocumentLanguage,
  getDocumentOverrideOrReal,
} from '#/foundations/documents/documentAccessors'
import { Category } from '#/foundations/documents/documentEnums'
import { SubMenu } from '#/foundations/screenEnums'
import {
  datestampStringToTimestamp,
  formatPublishedDate,
  getFormattedDate,
} from '#/foundations/text/dates'
import { getDomainToShow } from '#/foundations/text/getDomainToShow'
import { getLanguageName, UNKNOWN_LANGUAGE } from '#/foundations/text/languageNames'
import { getDomainFromUrl } from '#/foundations/text/urls'
import { getDocumentReadingTimeDisplay } from '#/reading/menu/readingTime'
import { getSenderAddress } from '#/reading/panels/actions/emailView'
import { getDocumentAuthorHandle } from '#/reading/panels/info/authorHandle'
import {
  formatDateForFilter,
  makeFilterQuery,
  makeLanguageQuery,
} from '#/reading/panels/info/filterLinks'
import { GenerateSummaryWisp } from '#/reading/panels/info/GenerateSummaryWisp'
import type { InfoDocument } from '#/reading/panels/info/infoFields'
import { MetadataRow } from '#/reading/panels/info/MetadataRow'
import { navigateToFilteredViewWithQuery } from '#/reading/panels/info/navigateToFilteredViewWithQuery'
import { SubscribeButton } from '#/reading/panels/info/SubscribeButton'
import { Tag } from '#/reading/panels/info/Tag'
import { canOpenPage } from '#/reading/panels/sharing/documentShare'
import { useDocumentTagsAsArray, useRssSourceNameFromPartialDoc } from '#/store/documentHooks'
import { openTagsSubMenu, setMobileSubmenuOpen } from '#/store/sheets'
import { AccountIcon } from '#/ui/icons/icons'
import { openUrl } from '#/ui/openUrl'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'
import { useSummary } from '#/whisperkind'
import { useIsWhisperkindEnabled } from '#/whisperkind/useIsWhisperkindEnabled'

/**
 * The limit while the summary is folded. Unfolded, it gets undefined instead, which lifts the
 * limit.
 */
const SUMMARY_LINES = 6

/**
 * The memo compares these in depth: an equal copy of the document causes no new render, but a new
 * onInfoItemClicked does.
 */
interface InfoPanelProps {
  doc: InfoDocument
  /** Before a list of related documents opens. */
  onInfoItemClicked: () => void
}

/** Opens the list of the documents that have a value in common. */
type OpenList = (key: string, value: string, name: string) => void

/** What is known about the open document. */
export const InfoPanel = memo(function InfoPanel({ doc, onInfoItemClicked }: InfoPanelProps) {
  const styles = useStyleWithTheme(makeStyles)
  const navigation = useNavigation()
  const openList: OpenList = (key, value, name) => {
    // The name is handed to the list's screen along with the query. Without one nothing happens at
    // all, and the person stays in the panel.
    if (name) {
      // A language needs a query of its own making. The other keys, such as 'author', 'tag' or
      // 'rssSource', share one form.
      const query = key === 'language' ? makeLanguageQuery(value) : makeFilterQuery(key, value)
      onInfoItemClicked()
      navigateToFilteredViewWithQuery(query, navigation, name, 'Back')
    }
  }
  // Worked out once for two places, the link under the title and the Domain row. Metadata leaves
  // that row out for an EPUB by a check of its own.
  const domain = doc.category === Category.EPUB ? '' : getDomainToShow(doc.url ?? '')
  return (
    <View style={styles.panel}>
      <ScrollView contentContainerStyle={styles.content}>
        <View>
          <ThemedText role="heading" style={styles.title}>
            {getDocumentOverrideOrReal(doc, 'title')}
          </ThemedText>
          {domain && canOpenPage(doc) ? (
            <TouchableOpacity role="link" onPress={() => void openUrl(doc.url)}>
              <ThemedText secondary size={15}>
                {domain}
              </ThemedText>
            </TouchableOpacity>
          ) : null}
        </View>
        <Author doc={doc} openList={openList} />
        <SubscribeButton doc={doc} />
        <Tags docId={doc.id} openList={openList} />
        <Summary doc={doc} />
        <Metadata doc={doc} domain={domain} openList={openList} />
      </ScrollView>
      <TouchableOpacity
        role="button"
        style={styles.footer}
        onPress={() => void setMobileSubmenuOpen(SubMenu.EditMetadata, true)}
      >
        <ThemedText size={15} style={styles.link}>
          Edit metadata
        </ThemedText>
      </TouchableOpacity>
    </View>
  )
}, isEqual)

/**
 * The frame that the tags and the summary have in common: a small heading, with the button, if
 * there is one, at the other end of the same row.
 */
function Section({
  title,
  button,
  children,
}: {
  title: string
  button?: ReactNode
  children: ReactNode
}) {
  const styles = useStyleWithTheme(makeStyles)
  return (
    <View style={styles.section}>
      <View style={styles.sectionHeader}>
        <ThemedText secondary role="heading" size={13}>
          {title}
        </ThemedText>
        {button}
      </View>
      {children}
    </View>
  )
}

/**
 * The row stays in place without an author, but is disabled then. Its second line takes the
 * sender's address first, and the author's handle only where there is no address.
 */
function Author({ doc, openList }: { doc: InfoDocument; openList: OpenList }) {
  const styles = useStyleWithTheme(makeStyles)
  const theme = useTheme()
  const author = getDocumentOverrideOrReal(doc, 'author') || ''
  return (
    <View style={styles.author}>
      <View style={styles.authorIcon}>
        <SvgIcon svg={AccountIcon} color={theme.iconSecondary} width={20} height={20} />
      </View>
      <TouchableOpacity
        role="button"
        style={styles.authorTexts}
        disabled={!author}
        onPress={() => openList('author', author, author)}
      >
        <ThemedText size={15} numberOfLines={2}>
          {author}
        </ThemedText>
        <ThemedText secondary size={13} numberOfLines={1}>
          {getSenderAddress(doc) || getDocumentAuthorHandle(doc)}
        </ThemedText>
      </TouchableOpacity>
    </View>
  )
}

function Tags({ docId, openList }: { docId: string; openList: OpenList }) {
  const styles = useStyleWithTheme(makeStyles)
  // The names serve as React keys below, so they have to be unique within a document.
  const [tags] = useDocumentTagsAsArray(docId)
  // Without tags the whole section goes, its heading and Edit button included.
  if (tags.length === 0) {
    return null
  }
  return (
    <Section
      title="Document Tags"
      button={
        <TouchableOpacity role="button" hitSlop={10} onPress={() => void openTagsSubMenu()}>
          <ThemedText size={13} style={styles.link}>
            Edit
          </ThemedText>
        </TouchableOpacity>
      }
    >
      <View style={styles.tags}>
        {tags.map(({ name }) => (
          <TouchableOpacity key={name} role="button" onPress={() => openList('tag', name, name)}>
            <Tag>{name}</Tag>
          </TouchableOpacity>
        ))}
      </View>
    </Section>
  )
}

/**
 * While a summary is being written, the wisp takes the place of the text and the button is
 * disabled, so a second press can't start another. The line that credits Whisperkind waits until
 * the writing is over.
 */
function Summary({ doc }: { doc: InfoDocument }) {
  // Kept here and not with the text, so a summary that was unfolded is still unfolded after it has
  // been written anew.
  const [isExpanded, setIsExpanded] = useState(false)
  const styles = useStyleWithTheme(makeStyles)
  // Decides about the button alone: a summary that the document already has is shown either way.
  const isWhisperkindEnabled = useIsWhisperkindEnabled()
  const { summary, generate, isGenerating, isGenerated } = useSummary(doc)
  return (
    <Section
      title="Summary"
      button={
        isWhisperkindEnabled ? (
          <TouchableOpacity
            role="button"
            hitSlop={10}
            disabled={isGenerating}
            onPress={() => void generate()}
          >
            <ThemedText size={13} style={styles.link}>
              Summarize
            </ThemedText>
          </TouchableOpacity>
        ) : null
      }
    >
      {isGenerating ? (
        <GenerateSummaryWisp />
      ) : (
        <TouchableOpacity onPress={() => setIsExpanded(!isExpanded)}>
          <ThemedText
            size={15}
            numberOfLines={isExpanded ? undefined : SUMMARY_LINES}
            ellipsizeMode="tail"
            style={{ lineHeight: 21 }}
          >
            {summary}
          </ThemedText>
        </TouchableOpacity>
      )}
      {isGenerated && !isGenerating ? (
        <ThemedText tertiary size={13}>
          Summarized by Whisperkind
        </ThemedText>
      ) : null}
    </Section>
  )
}

/**
 * The Source row needs a feed name and the Domain row a document that isn't an EPUB. The other
 * rows are there in any case, so that a missing date leaves a gap in its row and doesn't move the
 * rest.
 */
function Metadata({
  doc,
  domain,
  openList,
}: {
  doc: InfoDocument
  /**
   * The form that is shown. The query takes getDomainFromUrl of the same address instead.
   */
  domain: string
  openList: OpenList
}) {
  const theme = useTheme()
  // The id goes into the query, while the name is what the row and the list show.
  const feedId = doc.source_specific_data?.rss_feed ?? ''
  const feedName = useRssSourceNameFromPartialDoc(doc)
  const language = getDocumentLanguage(doc) || UNKNOWN_LANGUAGE
  // The Language row checks this name and not the code. A code whose name comes out as unknown
  // therefore can't be pressed either, just as a missing one can't.
  const languageName = getLanguageName(language)
  // Each date has a format of its own for the eye, but both get their day for the query in the
  // same way.
  const published = describeDate(doc.published_date, formatPublishedDate)
  const saved = describeDate(doc.saved_at, (time) => getFormattedDate(new Date(time)))

  // Gives undefined and not an idle function when something is missing, so that the row gets no
  // handler. The name defaults to the value. For 'pt-BR' the Language row asks for
  // press('language', 'pt-BR', 'pt'): the query has the full code, the list only the part before
  // the hyphen.
  const press = (key: string, value: string | undefined, name = value) =>
    value && name ? () => openList(key, value, name) : undefined
  return (
    <View>
      {feedName === undefined ? null : (
        <MetadataRow
          title="Source"
          value={feedName}
          onPress={press('rssSource', feedId, feedName)}
        />
      )}
      {doc.category === Category.EPUB ? null : (
        <MetadataRow
          title="Domain"
          value={domain}
          onPress={press('domain', getDomainFromUrl(doc.url ?? ''), domain)}
        />
      )}
      <MetadataRow
        title="Published"
        value={published?.text ?? '-'}
        valueStyle={published ? undefined : { color: theme.textDisabled }}
        onPress={press('published', published?.day, published?.text)}
      />
      <MetadataRow title="Length" value={getDocumentReadingTimeDisplay(doc) ?? ''} />
      <MetadataRow
        title="Saved at"
        value={saved?.text ?? ''}
        onPress={press('saved', saved?.day, saved?.text)}
      />
      <MetadataRow
        title="Language"
        value={languageName}
        onPress={
          languageName === UNKNOWN_LANGUAGE
            ? undefined
            : press('language', language, language.split('-', 1)[0])
        }
      />
    </View>
  )
}

/** As it is shown, and as queries name its day. */
function describeDate(
  value: number | null | undefined,
  format: (value: number) => string,
): { text: string; day: string } | undefined {
  // A value of 0 counts as no date, just like null and undefined: it passes through the &&
  // unformatted and fails the check at the end.
  const text = value && format(value)
  const day = value && formatDateForFilter(datestampStringToTimestamp(value))
  // Both or neither, so a row never shows a date whose day the query lacks.
  return text && day ? { text, day } : undefined
}

/**
 * Shared by the panel and its parts. The icon's radius of 20 is half of its side of 40, which
 * makes it a circle, and the texts beside it take the rest of the row, so that a long author wraps
 * there.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    panel: { flex: 1 },
    content: { gap: 20, padding: 16 },
    footer: {
      alignItems: 'center',
      paddingVertical: 14,
      borderTopWidth: 1,
      borderTopColor: theme.borderSecondaryAlpha,
    },
    title: { fontSize: 20, lineHeight: 26, fontWeight: '600' },
    author: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    authorIcon: {
      width: 40,
      height: 40,
      borderRadius: 20,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: theme.uAlpha200,
    },
    authorTexts: { flex: 1 },
    section: { gap: 8 },
    sectionHeader: { flexDirection: 'row', justifyContent: 'space-between' },
    link: { color: theme.textInteractive, fontWeight: '500' },
    tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  })
