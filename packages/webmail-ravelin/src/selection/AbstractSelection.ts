import { createMixin } from '../class/Mixin.ts';
import type { Component } from '../component/Component.ts';
import type { ListItem } from '../templates/menuItems.ts';
import { BooleanRecord, recordStatus } from './records.ts';

/** A primary value. A number and its decimal text are the same. */
export type Key = string | number;

export interface AbstractSelectionMembers {
  /** Another class for selected items. */
  cfg_select_on?: string | null;

  hasRecord(key: Key): boolean;
  /** The records by key: whole numbers first, then the others as they were created. */
  getRecords(): Record<string, BooleanRecord>;
  /** Fires `ChangeSelection`, unless `isSilent`. Does nothing for an unknown key. */
  select(key: Key, isSilent?: boolean): void;
  unselect(key: Key, isSilent?: boolean): void;
  inverse(key: Key, isSilent?: boolean): void;
  selectAll(): void;
  unselectAll(): void;
  inverseAll(): void;
  selectBatch(keys: readonly Key[]): void;
  isAllSelected(): boolean;
  /** What a click on the item does. */
  click(key: Key): void;
  getSelection(): string[] | string | null;
}

/** A list with an element for each item. */
export interface ItemNodes {
  getItemNodeByPrimaryValue(key: Key): HTMLElement | null;
  cfg_primary_key: string;
}

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    /** The selected keys, or the one key. */
    ChangeSelection: string[] | string | null;
  }
}

const recordsByList = new WeakMap<object, Record<string, BooleanRecord>>();

/** Selected items of a list. It follows the events of the list's store. */
export const AbstractSelection = createMixin<AbstractSelectionMembers, Component & ItemNodes>({
  mixinName: 'AbstractSelection',

  initialize() {
    // An integer-like key comes first in any object, so this has the order that we want.
    recordsByList.set(this, Object.create(null));
    const keyOf = (item: unknown) => (item as ListItem)[this.cfg_primary_key] as Key;
    const addRecord = (item: unknown) => {
      const key = keyOf(item);
      const node = this.getItemNodeByPrimaryValue(key);
      if (!node || (item as ListItem).type === 'splitter') return;
      const isSelected = this.getRecords()[key]?.isSelected();
      this.getRecords()[key] = new BooleanRecord({
        cfg_dom_node: node,
        cfg_select_on: this.cfg_select_on,
        cfg_status: isSelected ? recordStatus.ON : recordStatus.OFF,
      });
    };
    this.on('CreateItem', ({ item }) => addRecord(item));
    // These have a new element.
    this.on('MoveItem', ({ item }) => addRecord(item));
    this.on('UpdateItem', addRecord);
    this.on('RemoveItem', ({ item }) => {
      delete this.getRecords()[keyOf(item)];
    });
    this.on('ClearItems', () => recordsByList.set(this, Object.create(null)));
  },

  dispose() {
    for (const record of Object.values(this.getRecords())) record.dispose();
    recordsByList.delete(this);
  },

  members: {
    hasRecord(key) {
      return String(key) in this.getRecords();
    },

    getRecords() {
      return recordsByList.get(this) ?? {};
    },

    select(key, isSilent) {
      const isChanged = this.getRecords()[key]?.select();
      if (isChanged && !isSilent) this.fire('ChangeSelection', this.getSelection());
    },

    unselect(key, isSilent) {
      const isChanged = this.getRecords()[key]?.unselect();
      if (isChanged && !isSilent) this.fire('ChangeSelection', this.getSelection());
    },

    inverse(key, isSilent) {
      if (this.getRecords()[key]?.isSelected()) this.unselect(key, isSilent);
      else this.select(key, isSilent);
    },

    selectAll() {
      this.selectBatch(Object.keys(this.getRecords()));
    },

    unselectAll() {
      const changes = Object.values(this.getRecords()).map((record) => record.unselect());
      if (changes.includes(true)) this.fire('ChangeSelection', this.getSelection());
    },

    inverseAll() {
      const records = Object.values(this.getRecords());
      for (const record of records) record.inverse();
      if (records.length > 0) this.fire('ChangeSelection', this.getSelection());
    },

    selectBatch(keys) {
      const changes = keys.map((key) => this.getRecords()[key]?.select());
      if (changes.includes(true)) this.fire('ChangeSelection', this.getSelection());
    },

    isAllSelected() {
      return Object.values(this.getRecords()).every((record) => record.isSelected());
    },

    click(key) {
      this.inverse(key);
    },

    getSelection() {
      return selectedKeys(this.getRecords());
    },
  },
});

export function selectedKeys(records: Record<string, BooleanRecord>): string[] {
  return Object.keys(records).filter((key) => records[key]?.isSelected());
}
