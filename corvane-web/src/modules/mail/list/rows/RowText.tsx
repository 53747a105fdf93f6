import type { MouseEvent } from 'react';
import { highlightText, markOddParts } from '#web/components/text/highlightText.tsx';

/** More than any row can show. Laying out the rest of a huge subject would only cost time. */
const maxShownLength = 400;
const maxTooltipLength = 1000;

/** One line of a row. When it is cut off, the browser's own tooltip shows the rest. */
export function RowText({ text, keywords }: { text: string; keywords?: readonly string[] }) {
  function updateTooltip({ currentTarget: line }: MouseEvent<HTMLElement>) {
    line.title = line.scrollWidth > line.clientWidth ? text.slice(0, maxTooltipLength) : '';
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only provides a tooltip.
    <span className="text" onMouseEnter={updateTooltip}>
      {highlightText(text.slice(0, maxShownLength), keywords)}
    </span>
  );
}

/** The service's search hits become marks; all other markup stays text. */
export function MarkedSummary({ html }: { html: string }) {
  const decode = (escaped: string) => {
    // Most parts have nothing to decode, and parsing them all would take longer than the rows.
    if (!escaped.includes('&')) return escaped;
    const field = document.createElement('textarea');
    field.innerHTML = escaped.replaceAll('<', '&lt;');
    return field.value;
  };
  const parts = html.split(/<span class="mark">(.*?)<\/span>/s).map(decode);
  return <span className="text">{markOddParts(parts)}</span>;
}
