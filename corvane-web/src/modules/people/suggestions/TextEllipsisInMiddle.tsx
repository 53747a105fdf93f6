/*
 * Shortens a text in its middle, using the number of removed characters as the data that
 * `Resizable` grows and shrinks.
 */
import { Resizable } from 'corvane-component';
import { type CSSProperties, type ReactNode, useMemo } from 'react';

const grow = (removed: number) => (removed > 0 ? removed - 1 : undefined);

/** Text that loses characters from its middle until it fits; the last one always stays. */
export function TextEllipsisInMiddle({
  text,
  containerStyle,
  ellipsis = '…',
}: {
  text: string;
  containerStyle?: CSSProperties;
  ellipsis?: ReactNode;
}) {
  const fitting = useMemo(() => {
    // Spreading splits by code point, so a surrogate pair is not cut in half.
    const characters = [...text];
    return {
      shrinkData: (removed: number) => (removed <= characters.length - 2 ? removed + 1 : undefined),
      renderData(removed: number) {
        if (removed === 0) return <span>{text}</span>;
        // An odd remainder goes to the end: `abcdef` with 3 removed keeps 1 in front and gives
        // `a…ef`.
        const kept = Math.floor((characters.length - removed) / 2);
        return (
          <span title={text}>
            {characters.slice(0, kept).join('')}
            {ellipsis}
            {characters.slice(kept + removed).join('')}
          </span>
        );
      },
    };
  }, [text, ellipsis]);
  return <Resizable initialData={0} growData={grow} containerStyle={containerStyle} {...fitting} />;
}
