/*
 * Lays out the form for comparing database indexes; the helper hook holds all state and does the
 * work. Two query fields and a run count go in, and a status line and a JSON result come out.
 */
import { CodeField, Heading, ToolButton } from '#/settings/developer/developerControls'
import { useDatabaseBestIndexHelper } from '#/settings/developer/useDatabaseBestIndexHelper'
import { Explanation, SettingsScreen } from '#/settings/SettingsScreen'

export function DatabaseQueryOptimizer() {
  // Each field object carries its value and handlers, and is spread straight into a CodeField. The
  // result field gets a value but no change handler, and its soft keyboard is kept closed.
  const helper = useDatabaseBestIndexHelper()
  return (
    <SettingsScreen title="Database Query Optimizer">
      <Explanation size={15}>{`Documents: ${helper.allDocuments.length}`}</Explanation>
      <Heading>First query</Heading>
      <CodeField lines={10} aria-label="First query" {...helper.firstQueryField} />
      <Heading>Second query</Heading>
      <CodeField lines={10} aria-label="Second query" {...helper.secondQueryField} />
      <Heading>Runs</Heading>
      <CodeField lines={1} aria-label="Runs" inputMode="numeric" {...helper.runsField} />
      <ToolButton text="Compute best indexes" onPress={helper.computeBestIndexes} />
      <Heading>Best index results</Heading>
      <Explanation size={15}>{`Status: ${helper.status}`}</Explanation>
      <CodeField
        lines={10}
        aria-label="Result"
        showSoftInputOnFocus={false}
        value={helper.resultText}
      />
    </SettingsScreen>
  )
}
