import { BaseObject } from '../class/BaseObject.ts';
import { createClass } from '../class/createClass.ts';
import * as domUtils from '../dom/domUtils.ts';
import { joinClassNames } from '../utils/joinClassNames.ts';

/** Each state is also a class of the element. */
export const recordStatus = {
  OFF: '',
  ON: 'e_select_on',
  HALF: 'e_select_half',
} as const;

export type RecordStatus = (typeof recordStatus)[keyof typeof recordStatus];

export interface RecordConfig {
  cfg_dom_node?: HTMLElement | null;
  /** The id of the element, which is looked up when it is first needed. */
  cfg_dom_id?: string | null;
  /** Another class for selected elements. */
  cfg_select_on?: string | null;
  /** Another class for half selected elements. */
  cfg_select_half?: string | null;
}

/** The selection state of an element. */
export abstract class AbstractRecord extends createClass({ Extends: BaseObject }) {
  static override className = 'AbstractRecord';

  declare cfg_select_on: string | null | undefined;
  declare cfg_select_half: string | null | undefined;
  declare private node: HTMLElement | null;
  declare private nodeId: string | null;

  constructor(config: RecordConfig) {
    super(config);
  }

  override initialize({ cfg_dom_node, cfg_dom_id, ...others }: RecordConfig): void {
    super.initialize(others);
    if (!cfg_dom_node && !cfg_dom_id) {
      throw new Error('both cfg_dom_id and cfg_dom_node are absent.');
    }
    this.node = cfg_dom_node ?? null;
    this.nodeId = cfg_dom_id ?? null;
  }

  getRecordNode(): HTMLElement | null {
    if (!this.node && this.nodeId) this.node = document.getElementById(this.nodeId);
    return this.node;
  }

  buildCssClass(status: RecordStatus): string {
    if (status === recordStatus.HALF) return joinClassNames(this.cfg_select_half, status);
    if (status === recordStatus.ON) return joinClassNames(this.cfg_select_on, status);
    if (status === recordStatus.OFF) return '';
    throw new Error('invalid record status');
  }

  /** Returns whether the state has changed. */
  abstract select(): boolean;
  /** Returns whether the state has changed. */
  abstract unselect(): boolean;
  /** Returns whether the element is selected now. */
  abstract inverse(): boolean;
  abstract isSelected(): boolean;

  override dispose(): void {
    this.node = null;
    this.nodeId = null;
    super.dispose();
  }
}

export interface BooleanRecordConfig extends RecordConfig {
  cfg_status?: RecordStatus;
}

/** An element that is selected or not. */
export class BooleanRecord extends AbstractRecord {
  static override className = 'BooleanRecord';

  declare cfg_status: RecordStatus | undefined;
  declare private isOn: boolean;

  constructor(config: BooleanRecordConfig) {
    super(config);
  }

  override initialize(config: BooleanRecordConfig): void {
    super.initialize(config);
    this.isOn = false;
    if (this.cfg_status === recordStatus.ON) this.select();
  }

  override select(): boolean {
    return this.change(true);
  }

  override unselect(): boolean {
    return this.change(false);
  }

  override inverse(): boolean {
    this.change(!this.isOn);
    return this.isOn;
  }

  override isSelected(): boolean {
    return this.isOn;
  }

  isUnselected(): boolean {
    return !this.isOn;
  }

  private change(isOn: boolean): boolean {
    if (isOn === this.isOn) return false;
    this.isOn = isOn;
    const node = this.getRecordNode();
    const classNames = this.buildCssClass(recordStatus.ON);
    if (node && isOn) domUtils.addClass(node, classNames);
    else if (node) domUtils.removeClass(node, classNames);
    return true;
  }
}
