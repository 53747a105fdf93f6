import { takeWholeCharacters } from './takeWholeCharacters.ts';

/** What one request of a service with bounded requests may hold; lengths in UTF-16 units. */
export interface TextChunkConfig {
  chunkTotalTextSizeLimit: number;
  itemTextSizeLimit: number;
  /** The characters after which a text may be cut. */
  splitChar: readonly string[];
  /** Most items in one chunk. */
  chunkSizeLimit: number;
}

export interface TextChunks {
  chunks: string[][];
  /** Puts processed chunks of the same shape together again: one text for each input text. */
  recover: (processedChunks: readonly (readonly string[])[]) => string[];
}

interface Item {
  text: string;
  originalTextGroupIndex: number;
}

/** Cuts texts into items and groups the items into chunks, both within the given limits. */
export function splitTextChunk(texts: readonly string[], config: TextChunkConfig): TextChunks {
  const items = texts.flatMap((text, originalTextGroupIndex) =>
    cutIntoItems(text, config).map((item) => ({ text: item, originalTextGroupIndex })),
  );
  const chunks = groupIntoChunks(items, config);

  return {
    chunks: chunks.map((chunk) => chunk.map((item) => item.text)),
    recover(processedChunks) {
      const recovered = texts.map(() => '');
      processedChunks.forEach((processed, chunkIndex) => {
        processed.forEach((text, position) => {
          const item = chunks[chunkIndex]?.[position];
          if (item) recovered[item.originalTextGroupIndex] += text;
        });
      });
      return recovered;
    },
  };
}

function cutIntoItems(text: string, { itemTextSizeLimit, splitChar }: TextChunkConfig): string[] {
  const items: string[] = [];
  let pending = '';
  const flush = () => {
    if (pending !== '') items.push(pending);
    pending = '';
  };

  for (const unit of cutAfter(text, new Set(splitChar))) {
    if (unit.length + pending.length > itemTextSizeLimit) flush();
    if (unit.length <= itemTextSizeLimit) {
      pending += unit;
      continue;
    }
    for (let start = 0; start < unit.length; ) {
      const slice = takeWholeCharacters(unit, itemTextSizeLimit, start);
      items.push(slice);
      start += slice.length;
    }
  }
  flush();
  return items;
}

/** The runs of a text that end with one of the given characters, and what follows the last one. */
function cutAfter(text: string, splitCharacters: ReadonlySet<string>): string[] {
  const units: string[] = [];
  let start = 0;
  let end = 0;
  for (const character of text) {
    end += character.length;
    if (!splitCharacters.has(character)) continue;
    units.push(text.slice(start, end));
    start = end;
  }
  if (start < end) units.push(text.slice(start));
  return units;
}

function groupIntoChunks(items: readonly Item[], config: TextChunkConfig): Item[][] {
  const chunks: Item[][] = [];
  let open: Item[] = [];
  let openSize = 0;
  for (const item of items) {
    const isFull =
      open.length >= config.chunkSizeLimit ||
      openSize + item.text.length > config.chunkTotalTextSizeLimit;
    if (isFull && open.length > 0) {
      chunks.push(open);
      open = [];
      openSize = 0;
    }
    open.push(item);
    openSize += item.text.length;
  }
  if (open.length > 0) chunks.push(open);
  return chunks;
}
