/** By longhand, so that a cell which only declares one of them gets exactly that back. */
const wrapStyles = {
  'white-space': 'normal',
  'overflow-x': 'visible',
  'overflow-y': 'visible',
  'overflow-wrap': 'anywhere',
} as const;

type StyleSnapshot = readonly { property: string; value: string; priority: string }[];

function getInlineStyleSnapshot({ style }: HTMLElement): StyleSnapshot {
  return Object.keys(wrapStyles).map((property) => ({
    property,
    value: style.getPropertyValue(property),
    priority: style.getPropertyPriority(property),
  }));
}

function restoreInlineStyle({ style }: HTMLElement, snapshot: StyleSnapshot): void {
  for (const { property, value, priority } of snapshot) {
    if (value) style.setProperty(property, value, priority);
    else style.removeProperty(property);
  }
}

function applyWrapStyle({ style }: HTMLElement): void {
  for (const [property, value] of Object.entries(wrapStyles)) {
    style.setProperty(property, value, 'important');
  }
}

export type TableCellWrapStyleController = ReturnType<typeof createTableCellWrapStyleController>;

/** Lets cells wrap, and remembers their own styles. */
export function createTableCellWrapStyleController() {
  const snapshots = new Map<HTMLElement, StyleSnapshot>();

  /** Gives the wrapped cells their own styles back, so that they can be measured. */
  function prepareForMeasurement(): void {
    for (const [cell, snapshot] of snapshots) restoreInlineStyle(cell, snapshot);
  }

  return {
    prepareForMeasurement,

    /** Lets exactly these cells wrap. Returns whether that changes anything. */
    reconcile(cells: readonly HTMLElement[]): boolean {
      const hasChanged =
        cells.length !== snapshots.size || cells.some((cell) => !snapshots.has(cell));
      const wrapped = new Set(cells);
      for (const [cell, snapshot] of snapshots) {
        if (wrapped.has(cell)) continue;
        restoreInlineStyle(cell, snapshot);
        snapshots.delete(cell);
      }
      for (const cell of cells) {
        if (!snapshots.has(cell)) snapshots.set(cell, getInlineStyleSnapshot(cell));
        applyWrapStyle(cell);
      }
      return hasChanged;
    },

    /** Returns whether any cell was wrapped. */
    restoreAll(): boolean {
      const hadWrapped = snapshots.size > 0;
      prepareForMeasurement();
      snapshots.clear();
      return hadWrapped;
    },
  };
}

/** Lets the cells wrap whose text is cut off. Returns whether these are others than before. */
export function allowClippedTableCellsToWrap(options: {
  body: HTMLElement;
  eligibleTables: ReadonlySet<HTMLTableElement>;
  styleController: TableCellWrapStyleController;
}): boolean {
  const { body, eligibleTables, styleController } = options;
  styleController.prepareForMeasurement();
  const view = body.ownerDocument.defaultView;
  if (!view) return styleController.reconcile([]);
  const clipped = [...eligibleTables]
    .filter((table) => body.contains(table))
    .flatMap((table) => [...table.rows].flatMap((row) => [...row.cells]))
    .filter((cell) => {
      const { whiteSpace, overflowX, overflow } = view.getComputedStyle(cell);
      return (
        whiteSpace === 'nowrap' &&
        /^(?:hidden|clip)/.test(overflowX || overflow) &&
        cell.clientWidth > 0 &&
        cell.scrollWidth > cell.clientWidth
      );
    });
  return styleController.reconcile(clipped);
}
