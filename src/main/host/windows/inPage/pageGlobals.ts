/** The little of the DOM that the host's in-page scripts use; the main process has no DOM types. */

export interface PageEvent {
  readonly type: string;
  /**
   * False for events that a script has dispatched, which lets the host's scripts react to real
   * input only.
   */
  readonly isTrusted: boolean;
  readonly defaultPrevented: boolean;
  /**
   * Reads true once a listener has stopped the propagation; `replaceDefault` learns from it that
   * no later node will see the event.
   */
  readonly cancelBubble: boolean;
  readonly key: string;
  readonly keyCode: number;
  readonly ctrlKey: boolean;
  readonly altKey: boolean;
  readonly metaKey: boolean;
  readonly shiftKey: boolean;
  readonly clientX: number;
  readonly clientY: number;
  /**
   * Together with `clientX`, it tells where the frame lies on the screen, from which
   * `showEditMenu` finds the window's visible edge.
   */
  readonly screenX: number;
  readonly screenY: number;
  /**
   * Runs from the innermost target outwards to the window. Document and window are in it as well,
   * although they are no elements, so `matches` has to be optional.
   */
  composedPath(): PageElement[];
  preventDefault(): void;
  stopImmediatePropagation(): void;
}

export interface PageEventTarget {
  addEventListener(
    type: string,
    listener: (event: PageEvent) => void,
    options?: { capture?: boolean; signal?: AbortSignal },
  ): void;
}

export interface PageElement extends PageEventTarget {
  readonly localName?: string;
  readonly isContentEditable?: boolean;
  readonly type?: string;
  readonly href?: string;
  readonly offsetWidth: number;
  readonly offsetHeight: number;
  readonly style: { cssText: string; background: string; left: string; top: string };
  textContent: string;
  getAttribute(name: string): string | null;
  setAttribute(name: string, value: string): void;
  matches?(selector: string): boolean;
  attachShadow(options: { mode: 'closed' }): PageElement;
  append(child: PageElement): void;
  replaceChildren(): void;
  replaceWith(replacement: PageElement): void;
  remove(): void;
  /**
   * Throws unless the element is in the document and has a `popover` attribute.
   */
  showPopover(): void;
  scrollIntoView(): void;
}

export interface PageGlobals extends PageEventTarget {
  /**
   * Only compared with the global object: they are the same in the main frame alone.
   */
  readonly top: unknown;
  readonly location: { protocol: string; reload(): void };
  readonly innerWidth: number;
  readonly innerHeight: number;
  readonly outerWidth: number;
  readonly outerHeight: number;
  readonly screenX: number;
  readonly screenY: number;
  readonly document: {
    title: string;
    readonly documentElement: PageElement;
    createElement(name: string): PageElement;
    querySelector(selector: string): PageElement | null;
    getElementById(id: string): PageElement | null;
    getElementsByName(name: string): ArrayLike<PageElement>;
  };
  readonly MutationObserver: new (
    callback: () => void,
  ) => { observe(target: object, options: { childList: boolean }): void };
  getSelection(): { toString(): string } | null;
}
