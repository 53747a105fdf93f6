/*
 * Lets the user settle entries that are not addresses, one at a time: pick a candidate, search the
 * directory, skip or remove. The parent owns the rows and their results, while the panel tracks
 * the active row and the manual search. A candidate of the entry settles it at once, but a search
 * result must be confirmed first. Settling moves on to another row and then reports to the parent.
 */
import type { InputRef } from 'antd';
import {
  CloseIcon,
  focusRingCss,
  IconButton,
  resetNativeButtonCss,
  textEllipsisCss,
} from 'corvane-component';
import type { Person } from 'corvane-spec';
import { type KeyboardEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { CorVaneButton, CorVaneMenuSearchInput, SpinLoading } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { PeopleSuggestionBaseItem } from '#web/modules/people/index.ts';
import { type Candidate, toRecipient } from './matching.ts';
import type { QueryProfiles, ResolvedRow, Row } from './rows.ts';
import { useCandidateSearch } from './useCandidateSearch.ts';

const Panel = styled.div`
  display: grid;
  grid-template-columns: minmax(0, 1fr);
  gap: 8px;
  width: 380px;
  outline: 0;
`;

const Line = styled.div`
  display: flex;
  align-items: center;
  gap: 8px;
`;

const Title = styled.strong`
  ${textEllipsisCss}
  flex: 1;
`;

const Note = styled.div`
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: ${({ theme }) => theme.fontSizeS};
`;

/** A fixed height keeps the buttons below in place from entry to entry. */
const Candidates = styled.div`
  height: 168px;
  overflow-y: auto;
`;

const Selection = styled.div`
  padding: 4px 8px;
`;

/**
 * The outline is drawn inwards, because the scrolling list would clip one outside the button.
 */
const CandidateButton = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: block;
  width: 100%;
  padding: 4px 8px;
  border-radius: ${({ theme }) => theme.radiusTertiary};
  outline-offset: -2px;
  text-align: start;

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }
`;

export interface BulkRecipientResolutionPanelProps {
  rows: readonly Row[];
  /**
   * Results by row id. A row that has none yet is shown as loading.
   */
  resolved: ReadonlyMap<string, ResolvedRow>;
  /** How many more entries `onMore` would bring in. */
  otherCount: number;
  queryProfiles: QueryProfiles;
  onMore: () => void;
  /** Without a recipient, removes the entry. */
  onResolve: (rowId: string, recipient?: Person) => void;
  onClose: () => void;
}

/** Shows one entry at a time with its candidates, or a directory search for it. */
export function BulkRecipientResolutionPanel(props: BulkRecipientResolutionPanelProps) {
  const { rows, resolved, otherCount, queryProfiles, onMore, onResolve, onClose } = props;
  const { t } = useTranslation();
  const workArea = useRef<HTMLDivElement>(null);
  const [activeId, setActiveId] = useState(rows[0]?.id);
  // Undefined while the entry's own candidates are shown. A selection is a search result that
  // waits for confirmation.
  const [manual, setManual] = useState<{ keyword: string; selection?: Person }>();
  const searched = useCandidateSearch(manual?.keyword, queryProfiles);
  const focusWorkArea = () => workArea.current?.focus({ preventScroll: true });
  useEffect(() => {
    // The popover is not yet visible when this mounts. A quick user can be in its search field by then.
    const frame = requestAnimationFrame(() => {
      const { current: panel } = workArea;
      if (!panel?.contains(document.activeElement)) panel?.focus({ preventScroll: true });
    });
    return () => cancelAnimationFrame(frame);
  }, []);

  const searchField = useRef<InputRef>(null);
  const isSearching = manual !== undefined;
  // Only now: whoever comes back, as from another program, goes on where they were.
  useLayoutEffect(() => {
    // Selects the whole keyword, so that typing replaces it. The effect depends on whether a
    // search is open, not on the keyword, as it would otherwise select the text again after each
    // keystroke.
    if (isSearching) searchField.current?.focus({ cursor: 'all' });
  }, [isSearching]);

  const position = rows.findIndex(({ id }) => id === activeId);
  const row = rows[position];
  // When the active row is no longer in the list, the position is -1 and nothing is rendered.
  // Hooks have to stay above this return, so that their order is the same in every render.
  if (!row) return null;
  // During a search, its results count even while they are undefined, so the spinner appears
  // instead of the entry's own candidates.
  const shown = manual ? searched : resolved.get(row.id);

  const moveOn = () => {
    // After the last row, this wraps round to the first other one: with A, B and C, moving on from
    // C shows A. With a single row the id becomes undefined.
    setActiveId((rows[position + 1] ?? rows.find((other) => other !== row))?.id);
    setManual(undefined);
    focusWorkArea();
  };
  const complete = (recipient?: Person) => {
    // Moving on focuses the panel, so it comes first. In the other order it would take the focus
    // back from wherever onResolve had put it.
    moveOn();
    onResolve(row.id, recipient);
  };
  const pick = (candidate: Candidate) => {
    const recipient = toRecipient(candidate, row.raw);
    if (!manual) return complete(recipient);
    // The keyword is kept with the selection, so that Escape can return to the same results.
    setManual({ ...manual, selection: recipient });
    // The clicked button disappears when the selection replaces the list, and the focus would be
    // lost with it.
    focusWorkArea();
  };
  const handleKey = (event: KeyboardEvent) => {
    // The entry that was clicked looks selected in its field.
    const isDeletion = event.key === 'Delete' || event.key === 'Backspace';
    // In the search field these keys edit text, so they count only while the panel itself has the
    // focus. Repeats are ignored because the focus stays here after a removal, and a held key
    // would delete one entry after another.
    if (isDeletion && event.target === workArea.current && !event.repeat) complete();
    if (event.key !== 'Escape') return;
    event.stopPropagation();
    focusWorkArea();
    // Escape goes back one step at a time: from a selection to the search results, from there to
    // the entry's own candidates, and then out of the panel. Without a selection the expression is
    // undefined, which ends the search.
    if (manual) setManual(manual.selection && { keyword: manual.keyword });
    else onClose();
  };

  return (
    <Panel
      ref={workArea}
      role="dialog"
      tabIndex={-1}
      aria-label={t('recipient.resolution.title')}
      onKeyDown={handleKey}
    >
      <Line>
        <Title title={row.raw}>{row.raw}</Title>
        {rows.length > 1 && <Note>{t('recipient.resolution.left', { left: rows.length })}</Note>}
        <IconButton
          size={24}
          title={t('misctext.close')}
          icon={<CloseIcon size={12} />}
          onClick={onClose}
        />
      </Line>
      {manual && (
        <CorVaneMenuSearchInput
          ref={searchField}
          aria-label={t('recipient.resolution.search')}
          value={manual.keyword}
          onChange={({ target }) => setManual({ keyword: target.value })}
        />
      )}
      <Note role="status">{t(`recipient.resolution.${shown?.reason ?? 'choose'}`)}</Note>
      <Candidates aria-busy={!shown}>
        {!shown && <SpinLoading />}
        {manual?.selection ? (
          <Selection>
            <PeopleSuggestionBaseItem
              address={manual.selection.email}
              name={manual.selection.name}
            />
          </Selection>
        ) : (
          shown?.candidates.map((candidate) => (
            <CandidateButton key={candidate.email} type="button" onClick={() => pick(candidate)}>
              <PeopleSuggestionBaseItem
                address={candidate.email}
                name={toRecipient(candidate, row.raw).name}
                description={candidate.employeeNo}
              />
            </CandidateButton>
          ))
        )}
      </Candidates>
      <Line>
        {manual ? (
          <CorVaneButton
            size="small"
            type="primary"
            disabled={!manual.selection}
            onClick={() => complete(manual.selection)}
          >
            {t('recipient.resolution.confirm')}
          </CorVaneButton>
        ) : (
          <CorVaneButton size="small" onClick={() => setManual({ keyword: row.raw })}>
            {t('recipient.resolution.search')}
          </CorVaneButton>
        )}
        <CorVaneButton size="small" onClick={() => complete()}>
          {t('recipient.resolution.remove')}
        </CorVaneButton>
        <span style={{ flex: 1 }} />
        {otherCount > 0 && (
          <CorVaneButton
            size="small"
            type="link"
            onClick={() => {
              // The button vanishes when no other entries are left, so the focus moves to the
              // panel beforehand.
              focusWorkArea();
              onMore();
            }}
          >
            {t('recipient.resolution.more', { left: otherCount })}
          </CorVaneButton>
        )}
        {rows.length > 1 && (
          <CorVaneButton size="small" onClick={moveOn}>
            {t('recipient.resolution.skip')}
          </CorVaneButton>
        )}
      </Line>
    </Panel>
  );
}
