/*
 * Builds on the records of `AbstractSelection` and adds a choice between one selected item and
 * several. `cfg_single` changes what a click does, what `getSelection` returns and which batch
 * methods are refused.
 */
import { createMixin } from '../class/Mixin.ts';
import { unsupportedFunc } from '../class/unsupportedFunc.ts';
import type { Component } from '../component/Component.ts';
import {
  AbstractSelection,
  type AbstractSelectionMembers,
  type ItemNodes,
  selectedKeys,
} from './AbstractSelection.ts';

export interface BooleanSelectionMembers extends AbstractSelectionMembers {
  /** At most one item is selected, and `getSelection` returns its key or null. */
  cfg_single?: boolean | 0 | 1 | null;
  /** With several, a click never unselects the only selected item. */
  cfg_keep_value?: boolean | 0 | 1 | null;
  /** Selects all items, or none if all are selected. */
  toggleSelection(): void;
}

const refusedWhenSingle = ['toggleSelection', 'selectAll', 'selectBatch', 'inverseAll'];

/**
 * Kept under its own name because the `select` below replaces it and still has to call it.
 */
const { select } = AbstractSelection.members;

/** `AbstractSelection` for one item or several. */
export const BooleanSelection = createMixin<
  BooleanSelectionMembers,
  Component & ItemNodes & AbstractSelectionMembers
>({
  mixinName: 'BooleanSelection',

  initialize() {
    if (!this.cfg_single) return;
    // Assigned to the instance, so these hide the mixin's methods; `unselectAll` stays usable.
    for (const name of refusedWhenSingle) Object.assign(this, { [name]: unsupportedFunc });
  },

  members: {
    ...AbstractSelection.members,

    select(key, isSilent) {
      // An unknown key must stop here, or the loop below would clear the current selection and put
      // nothing in its place.
      if (!this.hasRecord(key)) return;
      if (this.cfg_single) {
        for (const [other, record] of Object.entries(this.getRecords())) {
          // Unselects through the record, which fires nothing. Going from 'a' to 'b' thus gives
          // one `ChangeSelection`, with 'b'.
          if (other !== String(key)) record.unselect();
        }
      }
      select.call(this, key, isSilent);
    },

    click(key) {
      if (this.cfg_single) {
        this.select(key);
        return;
      }
      const selection = selectedKeys(this.getRecords());
      const isOnlyOne = selection.length === 1 && selection[0] === String(key);
      // With `cfg_keep_value`, a click on 'a' does nothing when ['a'] is selected, but leaves
      // ['b'] when ['a', 'b'] is.
      if (!this.cfg_keep_value || !isOnlyOne) this.inverse(key);
    },

    getSelection() {
      const selection = selectedKeys(this.getRecords());
      return this.cfg_single ? (selection[0] ?? null) : selection;
    },

    toggleSelection() {
      // An empty list counts as all selected, and `unselectAll` then changes nothing and fires
      // nothing.
      if (this.isAllSelected()) this.unselectAll();
      else this.selectAll();
    },
  },
});
