/*
 * Lets a developer turn a filter into a database query, edit that query as JSON, run it and see
 * the matching documents. The two text fields are the steps: converting fills the second from the
 * first, and running reads the second alone, so a query can also be typed directly. Results stay
 * until another run succeeds.
 */
import { useState } from 'react'
import { FlatList, Keyboard, StyleSheet, View } from 'react-native'
import { database } from '#/database/database'
import { convertQueryToDatabaseQuery } from '#/filters-compiler/convertQueryToDatabaseQuery'
import type { Document } from '#/foundations/documents/documentTypes'
import { CodeField, Heading, ToolButton } from '#/settings/developer/developerControls'
import { settingsBody } from '#/settings/SettingsScreen'
import { createToast } from '#/store/toasts'
import { SettingsHeader } from '#/ui/settings-rows/SettingsHeader'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'
import { QVSafeAreaView } from '#/ui/window/QVSafeAreaView'

/** Shows what a filter becomes, and what a query finds in this device's database. */
export function DatabaseExplorer() {
  const theme = useTheme()
  const [filterText, setFilterText] = useState('')
  const [queryText, setQueryText] = useState('')
  const [results, setResults] = useState<Document[]>([])

  // A filter that cannot be converted leaves the query field as it was, so an earlier query is not
  // lost to a typing mistake.
  const convert = () => {
    Keyboard.dismiss()
    const { mangoQuery } = convertQueryToDatabaseQuery({ query: filterText })
    if (mangoQuery) {
      setQueryText(JSON.stringify(mangoQuery))
    } else {
      createToast({ category: 'error', content: 'invalid filter query' })
    }
  }
  const run = async () => {
    Keyboard.dismiss()
    // An empty field is passed over silently. A field with just spaces is not empty: it reaches
    // JSON.parse, throws, and ends in the error toast.
    if (!queryText) {
      return
    }
    // Parsing is inside the try, so malformed JSON and a query the database rejects get the same
    // toast. Both skip setResults, which leaves the previous list and count on screen.
    try {
      const start = performance.now()
      const documents = await database.collections.documents.find(JSON.parse(queryText))
      // The clock starts before the JSON is parsed and stops after the documents have arrived, so
      // the time covers both.
      console.log('=> query', `${(performance.now() - start).toFixed(1)} ms`)
      console.log('=> docs', documents)
      setResults(documents)
    } catch {
      createToast({ category: 'error', content: 'invalid query' })
    }
  }

  // This is an element, not a component. A component function created here would be a new type on
  // each render, and the list would remount its header at every keystroke, taking the focus from
  // the field.
  const form = (
    <>
      <Heading>Filter Query</Heading>
      <CodeField
        lines={3}
        placeholder="enter filter query"
        value={filterText}
        onChangeText={setFilterText}
      />
      <View style={styles.buttons}>
        <ToolButton text="convert filter query to mango" onPress={convert} />
        <ToolButton text="reset" onPress={() => setFilterText('')} />
      </View>
      <Heading>Mango Query</Heading>
      <CodeField
        lines={7}
        placeholder="enter mango query"
        value={queryText}
        onChangeText={setQueryText}
      />
      <View style={styles.buttons}>
        <ToolButton text="Run query" onPress={run} />
        <ToolButton text="reset" onPress={() => setQueryText('')} />
      </View>
      <Heading>{`doc count: ${results.length}`}</Heading>
    </>
  )
  // The form is the list's header so that fields and results scroll together. Taps are handled
  // while the keyboard is open; otherwise the first tap on a button would merely close it.
  return (
    <QVSafeAreaView style={[styles.screen, { backgroundColor: theme.bgCanvas }]}>
      <SettingsHeader title="Database Query Explorer" canGoBack />
      <FlatList
        data={results}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={settingsBody}
        ListHeaderComponent={form}
        renderItem={({ item }) => (
          <View style={styles.result}>
            <ThemedText secondary selectable size={12}>
              {item.id}
            </ThemedText>
            <ThemedText size={15}>{item.title || '(no title)'}</ThemedText>
          </View>
        )}
      />
    </QVSafeAreaView>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 8 },
  result: { marginTop: 12 },
})
