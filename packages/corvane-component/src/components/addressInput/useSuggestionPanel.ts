import { parseMailBoxList } from 'corvane-spec';
import { useRef, useState } from 'react';
import { type MailboxSuggestion, type SuggestionSource, toOptions } from './suggestion.ts';
import { useSuggestions } from './useSuggestions.ts';

/** What the panel under an address input offers, and whether a key would pick something there. */
export function useSuggestionPanel(
  value: string,
  {
    suggestion,
    inputOption,
    inputSeparators,
  }: {
    suggestion?: SuggestionSource;
    inputOption?: (text: string) => MailboxSuggestion | undefined;
    inputSeparators?: readonly string[];
  },
) {
  const [isWanted, setIsWanted] = useState(false);
  const highlighted = useRef<unknown>(null);
  const text = value.trim();
  const keyword = (isWanted && text) || undefined;
  const { response, clear } = useSuggestions(suggestion?.query, keyword);

  const typedOption = keyword && inputOption?.(value);
  const suggested = toOptions(response?.suggestions ?? []);
  const options = typedOption
    ? [{ ...typedOption, value: text }, ...suggested.filter((option) => option.value !== text)]
    : suggested;
  const isShown = isWanted && options.length > 0;
  // Enter must not turn a whole address into the person who happens to be suggested first.
  const isOtherAddress =
    isShown &&
    parseMailBoxList(text, inputSeparators) !== null &&
    !options[0]?.mailboxes.some(({ addr }) => addr.toLowerCase() === text.toLowerCase());

  return {
    options,
    /** The option that stands for the typed text itself. */
    typedOption,
    isShown,
    /** Changes with each response, whose first option is then highlighted again. */
    listKey: response?.keyword,
    highlightsFirst: !isOtherAddress,
    setHighlighted: (option: unknown) => {
      highlighted.current = option;
    },
    /** Options of an earlier keyword are still shown, but no key picks them. */
    isPickable: () => isShown && response?.keyword === keyword && highlighted.current !== null,
    open: () => setIsWanted(true),
    close: () => setIsWanted(false),
    clear,
  };
}
