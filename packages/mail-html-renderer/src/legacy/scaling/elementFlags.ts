/** What the scaling knows about an element. It never reaches the document. */
export interface ElementFlags {
  /** The image's detection has run. */
  imgscale?: boolean;
  /** Lies in the quoted part. */
  inquote?: boolean;
  /** Is the quoted part. */
  isQuote?: boolean;
  /** The heights in the table are automatic. */
  fixchildren?: boolean;
  /** The table's width is fixed. */
  fixwidth?: boolean;
  /** The width of the frame, and the size of the element, when it was last scaled. */
  ifrwidth?: number;
  lastwidth?: number;
  lastheight?: number;
  /** The minimum width comes from the scaling. */
  manualSetMinWidth?: boolean;
  /** The alignment that scaling an element in it has removed. */
  lastStyleAlign?: string;
  lastAttrAlign?: string;
}

const flags = new WeakMap<Element, ElementFlags>();

export function flagsOf(element: Element): ElementFlags {
  const existing = flags.get(element);
  if (existing) return existing;
  const created: ElementFlags = {};
  flags.set(element, created);
  return created;
}
