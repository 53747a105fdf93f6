/**
 * Knows what each frame of one window shows, and so what it may do. A frame that shows markup
 * handed to it by our page, such as a mail, never navigates. A frame that shows a web page
 * navigates freely, but cannot reach the application's schemes.
 */
export class WindowFrames {
  readonly mainFrame: string;
  /** Whether the main frame shows one of the application's pages. */
  showsApplication = false;
  readonly #parents = new Map<string, string>();
  readonly #webFrames = new Set<string>();
  readonly #markupFrames = new Set<string>();

  constructor(mainFrame: string) {
    this.mainFrame = mainFrame;
  }

  /** Records a frame or a worker under the frame that created it. */
  add(id: string, parent: string): void {
    if (!this.#parents.has(id) && id !== parent) this.#parents.set(id, parent);
  }

  remove(id: string): void {
    for (const known of [this.#parents, this.#webFrames, this.#markupFrames]) known.delete(id);
  }

  /** A child frame has committed a document. */
  handleDocument(id: string, url: string): void {
    if (/^(about|blob|data):/.test(url)) this.#markupFrames.add(id);
  }

  /** Decides on a child frame's request for a document, and records where it leads. */
  mayNavigate(id: string, isWeb: boolean): boolean {
    if (!this.mayUseSchemes(id)) return isWeb;
    // Only our page itself gives a frame its source; a frame inside a mail was put there by the mail.
    if (this.#markupFrames.has(id) || this.#markupFrames.has(this.#parents.get(id) ?? '')) {
      return false;
    }
    if (isWeb) this.#webFrames.add(id);
    return true;
  }

  mayUseSchemes(id: string): boolean {
    for (let frame: string | undefined = id; frame; frame = this.#parents.get(frame)) {
      if (this.#webFrames.has(frame)) return false;
    }
    return this.showsApplication;
  }
}
