import { createMixin } from '../class/Mixin.ts';
import type { Component } from '../component/Component.ts';
import * as domUtils from '../dom/domUtils.ts';

export interface ListCursorMembers {
  /** Moves the cursor to the item before it, or to the last one. */
  selectPrev(): void;
  /** Moves the cursor to the item after it, or to the first one. */
  selectNext(): void;
  getCursorNode(): HTMLElement | null;
  removeCursorNode(): void;
}

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    ChangeCursor: { cursor: HTMLElement; select: HTMLElement[] };
  }
}

const cursorByList = new WeakMap<object, HTMLElement>();
const itemSelector = '.e_list_item';

/** A cursor on one of a list's items, which keys can move. */
export const ListCursorSelection = createMixin<ListCursorMembers, Component>({
  mixinName: 'ListCursorSelection',

  dispose() {
    this.removeCursorNode();
  },

  members: {
    selectPrev() {
      const cursor = this.getCursorNode();
      const previous = cursor && domUtils.findPrevAll(cursor, itemSelector);
      moveCursor(this, previous ?? domUtils.find(this.el, `${itemSelector}:last`));
    },

    selectNext() {
      const cursor = this.getCursorNode();
      const next = cursor && domUtils.findNextAll(cursor, itemSelector);
      moveCursor(this, next ?? domUtils.find(this.el, itemSelector));
    },

    getCursorNode() {
      return cursorByList.get(this) ?? null;
    },

    removeCursorNode() {
      cursorByList.delete(this);
    },
  },
});

function moveCursor(list: Component, cursor: HTMLElement | null): void {
  if (!cursor) return;
  cursorByList.set(list, cursor);
  list.fire('ChangeCursor', { cursor, select: [cursor] });
}
