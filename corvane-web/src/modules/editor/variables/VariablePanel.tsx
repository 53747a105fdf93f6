import { useMemo } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  ScrollInToViewWhenFocusedItem,
  type SuggestionAnchor,
  SuggestionPanel,
} from '../suggestions/SuggestionPanel.tsx';
import { useSuggestionKeys } from '../suggestions/useSuggestionKeys.ts';
import type { EmptyVariable } from './variableCaret.ts';

const getRange = ({ node, startOffset, endOffset }: EmptyVariable): Range => {
  const range = node.ownerDocument.createRange();
  range.setStart(node, Math.min(startOffset, node.length));
  range.setEnd(node, Math.min(endOffset, node.length));
  return range;
};

/** Offers the names for a variable that has none yet. */
export function VariablePanel(props: {
  root: HTMLElement;
  variable: EmptyVariable;
  names: readonly string[];
  select: (name: string) => void;
  /** For a variable in a frame: where it is in the page. */
  toAnchor?: (range: Range) => SuggestionAnchor;
}) {
  const { t } = useTranslation();
  const { root, variable, names, select, toAnchor } = props;
  /** Whoever wants none of them writes on in the text, and not between the braces. */
  function removeVariable() {
    const { startOffset, endOffset, node } = variable;
    root.ownerDocument.getSelection()?.setBaseAndExtent(node, startOffset, node, endOffset);
    root.ownerDocument.execCommand('delete');
  }
  const focusedIndex = useSuggestionKeys({ root, items: names, select, blur: removeVariable });
  const anchor = useMemo(() => {
    const range = getRange(variable);
    return toAnchor?.(range) ?? range;
  }, [variable, toAnchor]);
  return (
    <SuggestionPanel anchor={anchor} label={t('mail.merge.insert.data.fields')}>
      {names.map((name, index) => (
        <ScrollInToViewWhenFocusedItem
          key={name}
          focused={index === focusedIndex}
          onClick={() => select(name)}
        >
          {name}
        </ScrollInToViewWhenFocusedItem>
      ))}
    </SuggestionPanel>
  );
}
