/*
 * Renders the search field with its suggestions and the dialog for an advanced search. Focusing,
 * clicking or typing opens the dropdown, and the keyword and tab are passed down to it. Focus
 * stays in the field while the arrow keys move `chosenId` through the suggestions; Enter clicks
 * the chosen one or searches for the keyword. `finish` puts the box back to its initial state once
 * a search or dialog takes over.
 */
import { FilterLOutlinedIcon, IconButton, SearchOutlinedIcon } from 'corvane-component';
import { type KeyboardEvent, lazy, Suspense, useCallback, useId, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useCommand } from '#web/service/keyboardShortcuts/index.ts';
import { useSearchModal } from '../form/useSearchModal.tsx';
import { searchTab } from '../searchTab.ts';
import { SearchTrigger } from './SearchTrigger.ts';
import type { SearchTabType } from './searchTabType.ts';
import { useKeywordSearch } from './useKeywordSearch.ts';

/**
 * `lazy` expects a default export, so the named one is wrapped.
 */
const SuggestionDropdown = lazy(async () => ({
  default: (await import('./suggestions/SuggestionDropdown.tsx')).SuggestionDropdown,
}));

/** An Enter that ends an input method's composition has another code. */
const enterKeyCode = 13;

const Box = styled.search`
  position: relative;
  flex: 1;
  min-width: 0;
  max-width: 560px;
  margin-inline: auto;
`;

/** The window's search box. It suggests while the user types, and Enter opens the search tab. */
export function GlobalSearch() {
  const { t } = useTranslation();
  const [keyword, setKeyword] = useState('');
  const [tabKey, setTabKey] = useState<SearchTabType>('Mail');
  const [isOpen, setIsOpen] = useState(false);
  // Never reset: the first opening loads the dropdown, which then stays mounted and is told by
  // `isOpen` whether to show.
  const [wasOpen, setWasOpen] = useState(false);
  /** The element id of the suggestion that the arrow keys have reached. */
  const [chosenId, setChosenId] = useState<string>();
  const input = useRef<HTMLInputElement>(null);
  // Where the focus was before it entered the box, so that Escape can give it back.
  const focusedBefore = useRef<Element>(null);
  const dropdownId = useId();
  const { searchMail, searchAttachments } = useKeywordSearch();
  const { modal, show: showSearchModal } = useSearchModal();

  useCommand('ActivateSearch', () => {
    input.current?.focus();
    input.current?.select();
  });

  function open() {
    setIsOpen(true);
    setWasOpen(true);
  }

  const finish = useCallback(() => {
    input.current?.blur();
    setIsOpen(false);
    setKeyword('');
    setTabKey('Mail');
    setChosenId(undefined);
  }, []);

  // The chosen id belongs to the old tab's list, so it can't be kept.
  const changeTab = useCallback((key: SearchTabType) => {
    setTabKey(key);
    setChosenId(undefined);
  }, []);

  // The options are read from the page, since the dropdown renders them itself. Their order there
  // is the order of the stops.
  function moveChoice(step: 1 | -1) {
    const dropdown = document.getElementById(dropdownId);
    const options = [...(dropdown?.querySelectorAll('[data-suggestion]') ?? [])];
    // The input itself is one of the stops.
    const stops = [undefined, ...options];
    // With two options there are three stops. Up from the input gives -1, which `at` takes as the
    // last option; Down from that gives 3 % 3 = 0, the input again. A chosen id that has vanished
    // counts as the input.
    const index = stops.findIndex((option) => option?.id === chosenId);
    const next = stops.at((Math.max(index, 0) + step) % stops.length);
    next?.scrollIntoView({ block: 'nearest' });
    setChosenId(next?.id);
  }

  function handleKey(event: KeyboardEvent) {
    // Any key drops the choice, but `chosenId` keeps this render's value below. So the arrows
    // still step from it, Enter still finds it, and the later update in `moveChoice` wins.
    setChosenId(undefined);
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
      event.preventDefault();
      open();
      moveChoice(event.key === 'ArrowDown' ? 1 : -1);
    } else if (event.keyCode === enterKeyCode) {
      // The key must not also press a button of a dialog that the suggestion opens.
      event.preventDefault();
      const chosen = chosenId && document.getElementById(chosenId);
      // The suggestion's own click handler does the rest. If its element is gone, the keyword is
      // searched for instead.
      if (chosen) return chosen.click();
      (tabKey === 'Attachment' ? searchAttachments : searchMail)(keyword.trim());
      finish();
    }
  }

  return (
    <>
      <Box
        onFocus={({ currentTarget, relatedTarget }) => {
          // Moves within the box are ignored, or the outside element would be overwritten by one
          // of the box's own.
          if (!currentTarget.contains(relatedTarget)) focusedBefore.current = relatedTarget;
        }}
        onBlur={({ currentTarget, relatedTarget }) => {
          // Focus that moves to a button or suggestion inside the box must not close the dropdown.
          if (!currentTarget.contains(relatedTarget)) setIsOpen(false);
        }}
        onKeyDown={(event) => {
          const { key, currentTarget, target } = event;
          // React also passes up events from portals, whose elements lie outside this box in the
          // page.
          if (key !== 'Escape' || !currentTarget.contains(target as Node)) return;
          // It would also empty the field.
          event.preventDefault();
          // Focusing the field can run its `onFocus`, which opens the dropdown, so the closing has
          // to come after it.
          input.current?.focus();
          setIsOpen(false);
          // `isOpen` is still the value from before this key. The first Escape only closes the
          // dropdown and keeps the keyword; the next one clears the box and returns the focus.
          if (isOpen) return;
          finish();
          const { current: before } = focusedBefore;
          if (before instanceof HTMLElement) before.focus({ preventScroll: true });
        }}
      >
        <SearchTrigger $elevated={isOpen}>
          <SearchOutlinedIcon size={16} />
          <input
            ref={input}
            type="search"
            aria-label={t('misctext.search')}
            aria-autocomplete="list"
            aria-controls={isOpen ? dropdownId : undefined}
            aria-activedescendant={isOpen ? chosenId : undefined}
            placeholder={t('search.box.placeholder')}
            // In a narrow window, the placeholder may be cut off.
            title={t('search.box.placeholder')}
            spellCheck={false}
            value={keyword}
            onChange={({ target }) => {
              setKeyword(target.value);
              open();
            }}
            onFocus={() => {
              open();
              // A chunk that fails here is reported when the tab opens.
              void Promise.allSettled([searchTab.preload()]);
            }}
            onClick={open}
            onKeyDown={handleKey}
          />
          <IconButton
            size={24}
            title={t('search.advanced')}
            icon={<FilterLOutlinedIcon size={16} />}
            onClick={() => {
              showSearchModal({ initValues: { searchFormValues: { keyword } } });
              finish();
            }}
          />
        </SearchTrigger>
        <div id={dropdownId}>
          <Suspense>
            {wasOpen && (
              <SuggestionDropdown
                isOpen={isOpen}
                tabKey={tabKey}
                chosenId={chosenId}
                keyword={keyword.trim()}
                onTabChange={changeTab}
                onDone={finish}
              />
            )}
          </Suspense>
        </div>
      </Box>
      {modal}
    </>
  );
}
