/**
 * The attributes by which the view finds its way from the page back to the document. Flags are
 * written as "true".
 */
export const Selector = {
  /** An element's key; on a leaf, the text's key, a colon, and the offset where the leaf starts. */
  key: 'data-ostrand-key',
  leaf: 'data-ostrand-leaf',
  mark: 'data-ostrand-mark',
  void: 'data-ostrand-void',
  /** A block that a click can select at its edges. */
  edgeSelectable: 'data-ostrand-edge-selectable',
  /** A block that holds texts. */
  leafBlock: 'data-ostrand-leaf-block',
  /** The root of an editor, around everything that it renders. */
  content: 'data-ostrand-content',
  /** The document's element. */
  editable: 'data-ostrand-editable',
  /** Wraps a top-level block, which is its first child. */
  parent: 'data-ostrand-parent',
  composing: 'data-ostrand-composing',
  hidden: 'data-ostrand-hidden',
  input: 'data-ostrand-input',
  zoomer: 'data-ostrand-zoomer',
  virtualizePlaceholder: 'data-ostrand-virualize-placeholder',
  selection: 'data-ostrand-selection',
  caret: 'data-ostrand-caret',
  point: 'data-ostrand-point',
  where: 'data-where',
  /** Marks the text of the current range, in a plug-in's rendering. */
  range: 'data-ostrand-range',
  /** Holds painted selections; the value is the key of the container that they belong to. */
  selectionLayer: 'data-ostrand-selection-layer',
  /** An element that shows its own selection, on the descendant marked `selectionDOM`. */
  customSelection: 'data-ostrand-custom-selection',
  selectionDOM: 'data-ostrand-selection-dom',
  /** A pointer here means the surrounding block. */
  nonSelect: 'data-ostrand-non-select',
  /** Widgets within the document whose events are not the editor's. */
  notEditable: 'data-ostrand-not-editable',
  avoidClickFocus: 'data-ostrand-avoid-click-focus',
  pluginScrollable: 'data-plugin-scrollable',
} as const;

/** Keeps an empty line as high as a full one: a character without width. */
export const OSTRAND_EMPTY = '\ufeff';
