/*
 * Picks one of two functions by the kind of a query tree's node and maps logical operators to
 * Mango ones. Only the given node is handled, so a logical matcher has to recurse into its
 * children itself.
 */
import type { FilterQueryAst, FilterQueryLogical, FilterQueryNode } from '#/filters-compiler/parser'
import { LogicalOperator, NodeType } from '#/filters-compiler/parser'

interface Matchers<T> {
  field: (node: FilterQueryNode) => T
  logical: (node: FilterQueryLogical) => T
}

export const match =
  <T>({ field, logical }: Matchers<T>) =>
  (ast: FilterQueryAst): T =>
    ast.type === NodeType.Node ? field(ast) : logical(ast)

/**
 * The fallback spares recursive matchers a check for missing children.
 */
export const matchWithDefault =
  <T>(matchers: Matchers<T>, fallback: T) =>
  (ast: FilterQueryAst | undefined): T =>
    ast ? match(matchers)(ast) : fallback

export const logicalOperatorMap: Record<LogicalOperator, string> = {
  [LogicalOperator.OR]: '$or',
  [LogicalOperator.AND]: '$and',
  [LogicalOperator.NOT]: '$nor',
}
