/*
 * Lists the people who match a typed query and lets the user choose one or tick several. A delayed
 * search stores its result with the query it answers, and the visible list is derived from that
 * pair and the current query. Keyboard and mouse share the ticks: once somebody is ticked, the
 * keyboard's choice hands over the ticked people, and a click on a row ticks or unticks instead of
 * choosing at once.
 */
import { Button, Checkbox } from 'antd';
import { textEllipsisCss } from 'corvane-component';
import { foldText } from 'corvane-spec';
import type { MailBoxDisplayItem } from 'corvane-utils';
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  ScrollInToViewWhenFocusedItem,
  type SuggestionAnchor,
  SuggestionPanel,
} from '../suggestions/SuggestionPanel.tsx';
import { useSuggestionKeys } from '../suggestions/useSuggestionKeys.ts';

/** Resolves to the people to offer; the query is empty right after the "@". */
export type SearchPeople = (query: string) => Promise<readonly MailBoxDisplayItem[]>;

/**
 * Milliseconds a non-empty query must stay unchanged before it is searched; an empty one is
 * searched without this wait.
 */
const searchDelayMs = 120;

/**
 * The zero minimum width lets this flex item shrink below the width of its text, without which the
 * ellipsis would not appear.
 */
const Person = styled.div`
  flex: 1;
  min-width: 0;

  > div {
    ${textEllipsisCss}
  }

  > div + div {
    color: ${({ theme }) => theme.colorTextTertiary};
    font-size: ${({ theme }) => theme.fontSizeS};
  }
`;

interface MentionPanelProps {
  root: HTMLElement;
  /** The typed "@". */
  marker: SuggestionAnchor;
  query: string;
  searchPeople: SearchPeople;
  onSelect: (people: MailBoxDisplayItem[]) => void;
  onClose: () => void;
}

/** Shows nothing without matches, so that it neither disturbs nor replaces what the user goes on to write. */
export function MentionPanel({ root, marker, query, onSelect, ...props }: MentionPanelProps) {
  const { t } = useTranslation();
  // The query tells whether the people are up to date. If they were found for "an" and the query
  // is now "ann", only those whose name or address contains "ann" are shown until the new result
  // arrives.
  const [found, setFound] = useState<{ query?: string; people: readonly MailBoxDisplayItem[] }>({
    people: [],
  });
  // Holds whole people rather than addresses, so that those who no longer match the query can
  // still be handed over, in the order of ticking.
  const [ticked, setTicked] = useState<MailBoxDisplayItem[]>([]);
  // Until the search catches up, Enter must not choose someone whom the user has typed past.
  const people = useMemo(
    () =>
      found.query === query
        ? found.people
        : found.people.filter(({ name, addr }) =>
            foldText(`${name} ${addr}`).includes(foldText(query)),
          ),
    [found, query],
  );
  // Gives the effect the latest function without depending on it; otherwise a parent passing a new
  // function on each render would restart the search.
  const search = useEffectEvent(props.searchPeople);

  useEffect(() => {
    // Clearing the timer cannot stop a search that is already running, so this flag discards its
    // late answer.
    let isCurrent = true;
    const timer = setTimeout(
      async () => {
        // Without suggestions the text simply stays text.
        const result = await search(query).catch(() => []);
        if (isCurrent) setFound({ query, people: result });
      },
      query ? searchDelayMs : 0,
    );
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [query]);

  // Compares addresses, since another search may return a new object for the same person.
  const isTicked = ({ addr }: MailBoxDisplayItem) => ticked.some((person) => person.addr === addr);
  const toggle = (person: MailBoxDisplayItem) =>
    setTicked(
      isTicked(person) ? ticked.filter(({ addr }) => addr !== person.addr) : [...ticked, person],
    );
  const focusedIndex = useSuggestionKeys({
    root,
    items: people,
    // Ticks win over the focused row: with A and B ticked and C focused, A and B are handed over.
    select: (person) => onSelect(ticked.length > 0 ? ticked : [person]),
    blur: props.onClose,
  });

  // Stands after the hooks, which must run in the same order on every render. The ticks survive
  // while nothing matches.
  if (people.length === 0) return null;
  return (
    <SuggestionPanel
      anchor={marker}
      label={t('editor.mention.people')}
      footer={
        ticked.length > 0 && (
          <Button
            type="primary"
            size="small"
            style={{ flex: 'none', margin: 4 }}
            onClick={() => onSelect(ticked)}
          >
            {t('editor.mention.confirm', { count: ticked.length })}
          </Button>
        )
      }
    >
      {people.map((person, index) => (
        <ScrollInToViewWhenFocusedItem
          key={person.addr}
          focused={index === focusedIndex}
          onClick={() => (ticked.length > 0 ? toggle(person) : onSelect([person]))}
        >
          <Person>
            <div>{person.name || person.addr}</div>
            {person.name && <div>{person.addr}</div>}
          </Person>
          <span
            aria-hidden
            onClick={(event) => {
              // A label's own click handling would move the focus out of the body.
              event.preventDefault();
              // The row's own click would otherwise run too, and with nobody ticked yet it would
              // choose this person at once.
              event.stopPropagation();
              toggle(person);
            }}
            data-testid={`mention-tick-${person.addr}`}
          >
            <Checkbox checked={isTicked(person)} tabIndex={-1} style={{ pointerEvents: 'none' }} />
          </span>
        </ScrollInToViewWhenFocusedItem>
      ))}
    </SuggestionPanel>
  );
}
