import { ConfigProvider } from 'antd';
import { type AriaAttributes, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { refuseFirstClicks } from '../../utils/refuseFirstClicks.ts';
import type { SuggestionSource, toOptions } from './suggestion.ts';

export type SuggestionOption = ReturnType<typeof toOptions>[number];

/** How many options of a virtual list are rendered at first; the rest follows as the user gets there. */
const batchSize = 20;

/**
 * The browser places it beside its field and above everything else, and keeps it there. So nothing
 * is measured while the user types.
 */
const Panel = styled.div`
  position: fixed;
  inset: auto;
  box-sizing: border-box;
  width: 360px;
  max-width: calc(100vw - 16px);
  margin: 4px 0;
  padding: 4px;
  overflow: visible;
  border: 0;
  border-radius: ${({ theme }) => theme.radiusPrimary};
  background: ${({ theme }) => theme.colorBackgroundElevated};
  box-shadow: ${({ theme }) => theme.boxShadowM};
  color: ${({ theme }) => theme.colorTextPrimary};
  font-size: ${({ theme }) => theme.fontSizeM};
  line-height: 22px;
  text-align: start;
  white-space: normal;
  cursor: default;
  user-select: none;
  position-area: block-end span-inline-end;
  position-try-fallbacks: flip-block, flip-inline, flip-block flip-inline;
  position-visibility: anchors-visible;

  header {
    margin-bottom: 4px;
    padding: 4px 12px 8px;
    border-bottom: 1px solid ${({ theme }) => theme.colorLineLight};
    color: ${({ theme }) => theme.colorTextTertiary};
    font-size: ${({ theme }) => theme.fontSizeS};
  }

  [role='listbox'] {
    max-height: 256px;
    overflow-y: auto;
  }

  [role='option'] {
    padding: 5px 12px;
    border-radius: ${({ theme }) => theme.radiusTertiary};
    overflow-wrap: anywhere;
    cursor: pointer;

    &[aria-selected='true'] {
      background: ${({ theme }) => theme.colorOverlayHover};
    }
  }
`;

export interface SuggestionListProps {
  /** The id of the listbox. Its options continue it. */
  id: string;
  naming: Pick<AriaAttributes, 'aria-label' | 'aria-labelledby'>;
  /** The CSS name of the field that the list stands beside. */
  anchorName: string;
  source?: Pick<SuggestionSource, 'header' | 'virtual' | 'itemHeight'>;
  options: readonly SuggestionOption[];
  highlightedIndex: number;
  onHighlight: (index: number) => void;
  onPick: (option: SuggestionOption) => void;
}

export const getOptionId = (listId: string, index: number) => `${listId}-${index}`;

/** The suggestions under an address input, which keeps the focus. */
export function SuggestionList(props: SuggestionListProps) {
  const { id, naming, anchorName, options, highlightedIndex, onHighlight, onPick } = props;
  const { header, virtual, itemHeight = 32 } = props.source ?? {};
  const panel = useRef<HTMLDivElement>(null);
  const [reached, setReached] = useState(0);
  const count = virtual ? Math.max(reached, highlightedIndex) + batchSize : options.length;
  const missingCount = Math.max(0, options.length - count);

  const listBox = useRef<HTMLDivElement>(null);
  const values = options.map(({ value }) => value).join('\n');
  const shownValues = useRef<string>(undefined);

  useEffect(() => panel.current?.showPopover(), []);
  useLayoutEffect(() => {
    // A click that was meant for the page behind still gets there; one for another option goes nowhere.
    const appeared = shownValues.current === undefined ? panel.current : listBox.current;
    if (shownValues.current === values) return;
    shownValues.current = values;
    return appeared ? refuseFirstClicks(appeared) : undefined;
  }, [values]);
  useEffect(() => {
    const option = document.getElementById(getOptionId(id, highlightedIndex));
    option?.scrollIntoView({ block: 'nearest' });
  }, [id, highlightedIndex]);

  return (
    <Panel
      ref={panel}
      popover="manual"
      style={{ positionAnchor: anchorName }}
      onClick={(event) => event.stopPropagation()}
      onMouseDown={(event) => {
        // The input keeps the focus, and the field around it marks nothing.
        event.preventDefault();
        event.stopPropagation();
      }}
    >
      {header && <header>{header}</header>}
      {/* Tooltips of the options would otherwise stand behind this panel. */}
      <ConfigProvider getPopupContainer={() => panel.current ?? document.body}>
        <div
          {...naming}
          ref={listBox}
          role="listbox"
          // Tab would otherwise go to a list that scrolls, which closes when its field is left.
          tabIndex={-1}
          id={id}
          onScroll={({ currentTarget: { scrollTop, clientHeight } }) => {
            const last = Math.ceil((scrollTop + clientHeight) / itemHeight);
            if (missingCount > 0 && last > count - batchSize / 2) setReached(last);
          }}
        >
          {options.slice(0, count).map((option, index) => (
            // biome-ignore lint/a11y/useFocusableInteractive: the input keeps the focus.
            // biome-ignore lint/a11y/useKeyWithClickEvents: the keys belong to the input.
            <div
              key={option.value}
              id={getOptionId(id, index)}
              role="option"
              aria-label={option.value}
              aria-selected={index === highlightedIndex}
              onMouseMove={() => onHighlight(index)}
              onClick={() => onPick(option)}
            >
              {option.label}
            </div>
          ))}
          {missingCount > 0 && <div aria-hidden style={{ height: missingCount * itemHeight }} />}
        </div>
      </ConfigProvider>
    </Panel>
  );
}
