/** What a reader sees of a body, and what is selected in it. */
export interface Writing {
  /** The visible text, one line for each line or cell. Pictures, rules and mentions are signs. */
  text: string;
  /** What each line belongs to, such as "quote list". */
  parts: string[];
  /** The selected ranges of the text. A caret is an empty one. */
  selected: [start: number, end: number][];
  /**
   * Whether the selection begins and ends outside of any cell. From the caret behind a table, where a line
   * below it can begin, Shift+Home selects the whole table like a picture.
   */
  isAroundCells: boolean;
  /** Whether whole cells are selected, which may be empty. */
  hasSelectedCells: boolean;
  /** Whether what is typed next goes into the text. */
  hasFocus: boolean;
}

interface Place {
  node: Node;
  offset: number;
}

interface Line {
  characters: { sign: string; place: Place; isSpace: boolean }[];
  boundaries: { id: number; index: number }[];
  part: string;
  /** The line break that makes a line of nothing. */
  lineBreak?: Place;
}

const pictureSign = '▣';
const ruleSign = '―';
const mentionSign = '@';
const mentionClass = '__tervix_at_block_';

const blockSelector =
  'div, p, li, ul, ol, h1, h2, h3, h4, h5, h6, blockquote, table, tbody, thead, tfoot, tr, td, th, pre, section, center, article, header, footer, main, form, dl, dt, dd, address, figure';
const partNames = new Map([
  ['UL', 'list'],
  ['OL', 'list'],
  ['BLOCKQUOTE', 'quote'],
  ['TD', 'cell'],
  ['TH', 'cell'],
]);

function readPart(root: Node, element: Element | null): string {
  const names: string[] = [];
  for (let node = element; node && node !== root; node = node.parentElement) {
    const name = node.classList.contains('corvane-signature')
      ? 'signature'
      : partNames.get(
          node.tagName === 'LI' && !node.parentElement?.closest('ul, ol') ? 'UL' : node.tagName,
        );
    if (name) names.unshift(name);
  }
  return names.join(' ');
}

/** Bodies that nobody edits have no computed styles. */
function readWhiteSpace(element: HTMLElement | null): string {
  if (!element) return 'normal';
  const own = element.style.whiteSpace || (element.tagName === 'PRE' && 'pre');
  return own || readWhiteSpace(element.parentElement);
}

/** Reads the text as a browser shows it, with its spaces, and where each character is. */
export function readText(root: Element, boundaryPlaces: readonly Place[]) {
  const lines: Line[] = [];
  let line: Line = { characters: [], boundaries: [], part: '' };
  /** Whether the last line of this block was ended by a line break. */
  let isAfterBreak = false;

  function endLine(isForced: boolean): void {
    const isShown = isForced || line.characters.some(({ isSpace }) => !isSpace);
    const last = lines.at(-1);
    if (isShown) {
      lines.push(line);
      line = { characters: [], boundaries: [], part: '' };
    } else {
      line.characters = [];
      if (isAfterBreak && last) {
        for (const { id } of line.boundaries) {
          last.boundaries.push({ id, index: last.characters.length });
        }
        line.boundaries = [];
      }
      for (const boundary of line.boundaries) boundary.index = 0;
    }
    isAfterBreak = isForced;
  }

  function noteBoundaries(node: Node, offset: number): void {
    for (const [id, place] of boundaryPlaces.entries()) {
      if (place.node === node && place.offset === offset) {
        line.boundaries.push({ id, index: line.characters.length });
      }
    }
  }

  function add(sign: string, place: Place, isSpace: boolean): void {
    const { parentElement } = place.node;
    if (line.characters.length === 0) line.part = readPart(root, parentElement);
    line.characters.push({ sign, place, isSpace });
  }

  function visitText(text: Text): void {
    const whiteSpace = readWhiteSpace(text.parentElement);
    const hasLines = whiteSpace.startsWith('pre') || whiteSpace === 'break-spaces';
    const isPreserved = hasLines && whiteSpace !== 'pre-line';
    for (let offset = 0; offset < text.length; offset++) {
      noteBoundaries(text, offset);
      const sign = text.data[offset] ?? '';
      if (hasLines && sign === '\n') endLine(true);
      else if (sign !== '\u200b') {
        add(
          /\s/.test(sign) ? ' ' : sign,
          { node: text, offset },
          !isPreserved && /[ \t\n\r]/.test(sign),
        );
      }
    }
    noteBoundaries(text, text.length);
  }

  function visit(node: Node): void {
    if (node instanceof Text || node.nodeType === 3) {
      visitText(node as Text);
      return;
    }
    if (node.nodeType !== 1) return;
    const element = node as Element;
    const { tagName } = element;
    const isVoid = ['BR', 'IMG', 'INPUT', 'HR'].includes(tagName);
    if (tagName === 'STYLE' || tagName === 'SCRIPT' || tagName === 'TITLE') return;
    if (element.matches('[style*="display:none"], [style*="display: none"]')) return;
    // After some keys, the caret is in an element that can't hold any.
    if (isVoid) noteBoundaries(element, 0);
    if (tagName === 'BR') {
      if (line.characters.length === 0) {
        line.part = readPart(root, element);
        line.lineBreak = { node: element, offset: -1 };
      }
      endLine(true);
    } else if (tagName === 'IMG') {
      add(pictureSign, { node: element, offset: -1 }, false);
    } else if (tagName === 'INPUT' || element.getAttribute('class')?.includes(mentionClass)) {
      add(mentionSign, { node: element, offset: -1 }, false);
    } else if (tagName === 'HR') {
      endLine(false);
      add(ruleSign, { node: element, offset: -1 }, false);
      endLine(false);
    } else {
      const isBlock = element !== root && element.matches(blockSelector);
      if (isBlock) {
        endLine(false);
        isAfterBreak = false;
      }
      const lineCount = lines.length;
      element.childNodes.forEach((child, offset) => {
        noteBoundaries(element, offset);
        visit(child);
      });
      noteBoundaries(element, element.childNodes.length);
      if (isBlock) {
        endLine(false);
        isAfterBreak = false;
      }
      // The end of a cell is behind its last line, not before the next cell.
      const last = lines.at(-1);
      if (last && lines.length > lineCount && element.matches('td, th')) {
        const index = last.characters.length;
        last.boundaries.push(...line.boundaries.map(({ id }) => ({ id, index })));
        line.boundaries = [];
      }
    }
  }

  visit(root);
  const rest = line.boundaries;
  endLine(false);
  const last = lines.at(-1);
  for (const { id } of rest) {
    if (last && lines.every(({ boundaries }) => boundaries.every((known) => known.id !== id))) {
      last.boundaries.push({ id, index: last.characters.length });
    }
  }

  let text = '';
  const places: (Place | undefined)[] = [];
  const boundaries: number[] = [];
  for (const [index, { characters, boundaries: own }] of lines.entries()) {
    if (index > 0) {
      text += '\n';
      places.push(lines[index - 1]?.lineBreak);
    }
    const start = text.length;
    // A browser shows one space of several, and none at the edges of a line.
    const kept = characters.map(
      ({ isSpace }, at) =>
        !isSpace ||
        (at > 0 &&
          !characters[at - 1]?.isSpace &&
          characters.slice(at).some((next) => !next.isSpace)),
    );
    characters.forEach(({ sign, place }, at) => {
      if (!kept[at]) return;
      text += sign;
      for (let extra = 0; extra < sign.length; extra++) places.push(place);
    });
    for (const { id, index: at } of own) {
      boundaries[id] = start + kept.slice(0, at).filter(Boolean).length;
    }
  }
  places.push(lines.at(-1)?.lineBreak);
  return { text, parts: lines.map(({ part }) => part), places, boundaries };
}

/** Reads a body that nobody edits. */
export function readHtml(html: string): Pick<Writing, 'text' | 'parts'> {
  const { text, parts } = readText(new DOMParser().parseFromString(html, 'text/html').body, []);
  return { text, parts };
}
