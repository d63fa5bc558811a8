import { View } from 'react-native'
import { ThemedText } from '#/ui/ThemedText'

export function EmptyDocumentList({ isFetching }: { isFetching: boolean }) {
  return <View>{isFetching ? null : <ThemedText>No documents found</ThemedText>}</View>
}
