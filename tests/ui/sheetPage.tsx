/*
 * Mounts a page with one sheet, set up by the address's query for the sheet tests. Tapping "Open"
 * shows the sheet, and the sheet's own request to close hides it. The last pressed row is written
 * on the page, where a test can read it.
 */
import { useState } from 'react'
import { AppRegistry, Text, TextInput } from 'react-native'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { ListItem } from '#/ui/list/ListItem'
import { BottomSheet } from '#/ui/sheet/BottomSheet'

/** "?rows=30&allowance=100&field" */
const params = new URLSearchParams(location.search)
/**
 * Without "rows" the length is Number(null), so 0, and the list is empty. "rows=3" gives Row 0 to
 * Row 2.
 */
const rows = Array.from({ length: Number(params.get('rows')) }, (_, index) => `Row ${index}`)

function SheetPage() {
  const [isOpen, setIsOpen] = useState(false)
  const [pressed, setPressed] = useState('nothing')
  // Kept outside the sheet. An empty string means that the sheet holds nothing typed.
  const [typed, setTyped] = useState('')
  return (
    <GestureHandlerRootView style={{ height: window.innerHeight }}>
      <ListItem onPress={() => setIsOpen(true)}>
        <Text>Open</Text>
      </ListItem>
      <Text>Pressed {pressed}</Text>
      <BottomSheet
        isOpen={isOpen}
        openHeight={300}
        scrollAllowance={Number(params.get('allowance'))}
        holdsTyped={typed !== ''}
        onClose={() => setIsOpen(false)}
        topRowComponent={<Text>Title</Text>}
      >
        {params.has('field') ? <TextInput value={typed} onChangeText={setTyped} /> : null}
        {rows.map((row) => (
          <ListItem key={row} onPress={() => setPressed(row)}>
            <Text>{row}</Text>
          </ListItem>
        ))}
      </BottomSheet>
    </GestureHandlerRootView>
  )
}

AppRegistry.registerComponent('Page', () => SheetPage)
AppRegistry.runApplication('Page', { rootTag: document.getElementById('root') })
