export const SearchConditionType = {
  UnknownCommand: 0,
  People: 1,
  Departments: 2,
  Keyword: 3,
} as const;

export type SearchCondition = { type: 0 | 1 | 2 } | { type: 3; keyword: string };

/** Text that starts with a hyphen is a command, not a keyword. */
export function resolveInputToSearchCondition(text: string): SearchCondition {
  if (text === '-d') return { type: SearchConditionType.Departments };
  if (text === '-p') return { type: SearchConditionType.People };
  if (text.startsWith('-')) return { type: SearchConditionType.UnknownCommand };
  return { type: SearchConditionType.Keyword, keyword: text.trim() };
}
