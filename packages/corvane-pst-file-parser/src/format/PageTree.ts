import { computePstCrc32 } from 'pst-file-writer/format';
import { type FileLayout, readId } from './fileLayout.ts';
import { check } from './PstFormatError.ts';

const PAGE_SIZE = 512;
const MAX_CACHED_PAGES = 8192;

interface Page {
  bytes: Buffer;
  level: number;
  entrySize: number;
  keys: number[];
}

interface PageTreeOptions {
  layout: FileLayout;
  rootOffset: number;
  pageType: number;
  readKey(bytes: Buffer, offset: number): number;
  read(offset: number, length: number): Buffer;
}

/** One of the file's two B-trees. Levels must fall by one, so a damaged tree cannot loop. */
export class PageTree {
  readonly #options: PageTreeOptions;
  readonly #pages = new Map<number, Page>();

  constructor(options: PageTreeOptions) {
    this.#options = options;
  }

  /** Returns the leaf entry with this key. */
  find(key: number): Buffer | undefined {
    let page = this.#getPage(this.#options.rootOffset);
    for (;;) {
      const index = page.keys.findLastIndex((candidate) => candidate <= key);
      if (index < 0) return undefined;
      if (page.level === 0) return page.keys[index] === key ? getEntry(page, index) : undefined;
      page = this.#getChild(page, index);
    }
  }

  *entries(): Generator<Buffer> {
    const pending = [this.#getPage(this.#options.rootOffset)];
    let previousKey = -1;
    for (let page = pending.pop(); page; page = pending.pop()) {
      const parent = page;
      // Every path must end at new keys, or shared pages could make the walk endless.
      check(page.keys.length > 0, 'An index page is empty');
      if (page.level > 0) {
        pending.push(...page.keys.map((_, index) => this.#getChild(parent, index)).reverse());
        continue;
      }
      check((page.keys[0] ?? -1) > previousKey, 'The pages of an index are out of order');
      previousKey = Math.max(...page.keys);
      yield* page.keys.map((_, index) => getEntry(parent, index));
    }
  }

  #getChild(page: Page, index: number): Page {
    const { layout } = this.#options;
    const offset = readId(page.bytes, index * page.entrySize + 2 * layout.idSize, layout);
    const child = this.#getPage(offset);
    check(child.level === page.level - 1, 'An index page is on the wrong level');
    return child;
  }

  #getPage(offset: number): Page {
    const cached = this.#pages.get(offset);
    if (cached) return cached;
    const { pageType, read, readKey, layout } = this.#options;
    const { counts, trailer, checksum } = layout.indexPage;
    // Not `Buffer.from`: a slice of Node's buffer pool would keep the whole pool alive.
    const bytes = Buffer.alloc(PAGE_SIZE, read(offset, PAGE_SIZE));
    check(
      bytes[trailer] === pageType &&
        bytes.readUInt32LE(checksum) === computePstCrc32(bytes.subarray(0, trailer)),
      `The index page at ${offset} is damaged`,
    );
    const entrySize = bytes.readUInt8(counts + 2);
    const page = {
      bytes,
      entrySize,
      level: bytes.readUInt8(counts + 3),
      keys: Array.from({ length: bytes.readUInt8(counts) }, (_, index) =>
        readKey(bytes, index * entrySize),
      ),
    };
    if (this.#pages.size === MAX_CACHED_PAGES) this.#pages.clear();
    this.#pages.set(offset, page);
    return page;
  }
}

function getEntry({ bytes, entrySize }: Page, index: number): Buffer {
  return bytes.subarray(index * entrySize, (index + 1) * entrySize);
}
