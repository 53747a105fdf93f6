import { flagsOf } from './elementFlags.ts';

/** Marks the elements that the scaling adds to measure something. */
export const measuringAttribute = '_cr';
/** "1" keeps an image or table out of all scaling. */
export const disableScaleAttribute = '__tervix_disable_scale';
/** Marks the table that is scaled in place of the one it holds. */
export const scaleWrapClass = 'zuv_scale_wrap';

/** Earlier mail, in the markup of several mail programs. */
export const quoteSelector =
  'blockquote, #OLK_SRC_BODY_SECTION, .__tervix_previous_quote, .__tervix_email_body_block';

export interface ImagesAndTables {
  images: HTMLImageElement[];
  tables: HTMLTableElement[];
}

export function analyseImageAndTable(parent: Element): ImagesAndTables {
  const found = [
    ...parent.querySelectorAll<HTMLImageElement | HTMLTableElement>('img, table'),
  ].filter((element) => element.getAttribute(disableScaleAttribute) !== '1');
  return {
    images: found.filter((element) => element.localName === 'img') as HTMLImageElement[],
    tables: found.filter((element) => element.localName === 'table') as HTMLTableElement[],
  };
}

/** The outermost table around an element. */
export function findTopTableParent(element: Element): HTMLTableElement | undefined {
  let top: HTMLTableElement | undefined;
  let table = element.parentElement?.closest('table');
  while (table) {
    top = table;
    table = table.parentElement?.closest('table');
  }
  return top;
}

export function buildTopTableList(tables: readonly HTMLTableElement[]): HTMLTableElement[] {
  return [...new Set(tables.map((table) => findTopTableParent(table) ?? table))];
}

export function markNodeInQuote(quote: Element): void {
  flagsOf(quote).isQuote = true;
  for (const element of quote.querySelectorAll('img, table')) flagsOf(element).inquote = true;
}
