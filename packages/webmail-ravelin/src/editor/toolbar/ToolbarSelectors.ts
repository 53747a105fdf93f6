/*
 * Adapts the selectors for font family, font size and paragraph to the toolbar. Each class adds
 * `ToolbarSelectorMix` to its base and, once the base is set up, connects its change events to
 * hooks from the config. They all go through `bindHook`, which calls the hook and then fires
 * `ClickToolbarButton`, the event that the toolbar's manager answers by restoring the selection
 * and passing the event on.
 */
import { createClass } from '../../class/createClass.ts';
import { extend } from '../../class/extend.ts';
import type { Component } from '../../component/Component.ts';
import type { ListItem } from '../../templates/menuItems.ts';
import { FontFamilySelector, type FontFamilySelectorConfig } from './menus/FontFamilySelector.ts';
import { FontSizeSelector, type FontSizeSelectorConfig } from './menus/FontSizeSelector.ts';
import { ParagraphSelector, type ParagraphSelectorConfig } from './menus/ParagraphSelector.ts';
import type { ToolbarItemHooks } from './ToolbarButtonMix.ts';
import { ToolbarSelectorMix } from './ToolbarSelectorMix.ts';

const toolbarSelectorDefaults = { cfg_active_cls: 'e_editor_toolbar_selector_on' };

/**
 * The selector is passed as `this`, which an arrow function doesn't receive.
 */
type Hook<Self, Data> = (this: Self, data: Data) => void;

/** Passes on what the user chooses. */
function bindHook<Self extends Component, Data>(
  selector: Self,
  eventName: 'ChangeField' | 'ChangeDefaultSettings',
  getHook: () => Hook<Self, Data> | null | undefined,
): void {
  // `data` isn't checked at run time: `Data` has to fit what the selector fires under this name.
  selector.on(eventName, (data) => {
    // The hook is read when the event comes, so one set or cleared after the binding counts.
    // Without a hook the choice is still reported below.
    getHook()?.call(selector, data as Data);
    // Fired second, so whatever the hook does synchronously is done when the toolbar hears of the
    // choice.
    selector.fire('ClickToolbarButton');
  });
}

export interface ToolbarFontFamilySelectorConfig
  extends FontFamilySelectorConfig,
    ToolbarItemHooks<ToolbarFontFamilySelector> {
  onChangeFontFamily?: Hook<ToolbarFontFamilySelector, ListItem>;
  onChangeDefaultSettings?: Hook<ToolbarFontFamilySelector, unknown>;
}

export class ToolbarFontFamilySelector extends createClass({
  Extends: FontFamilySelector,
  Implements: [ToolbarSelectorMix],
}) {
  static override className = 'ToolbarFontFamilySelector';

  /**
   * `declare` creates no field, so a hook stored during `super(config)` isn't reset to undefined
   * afterwards.
   */
  declare private onChangeFontFamily: ToolbarFontFamilySelectorConfig['onChangeFontFamily'] | null;
  declare private onChangeDefaultSettings:
    | ToolbarFontFamilySelectorConfig['onChangeDefaultSettings']
    | null;

  constructor(config: ToolbarFontFamilySelectorConfig) {
    super(extend(config, toolbarSelectorDefaults));
  }

  override afterInitialize(): void {
    super.afterInitialize();
    bindHook(this, 'ChangeField', () => this.onChangeFontFamily);
    bindHook(this, 'ChangeDefaultSettings', () => this.onChangeDefaultSettings);
  }
}

export interface ToolbarFontSizeSelectorConfig
  extends FontSizeSelectorConfig,
    ToolbarItemHooks<ToolbarFontSizeSelector> {
  onChangeFontSize?: Hook<ToolbarFontSizeSelector, ListItem>;
  onChangeDefaultSettings?: Hook<ToolbarFontSizeSelector, unknown>;
}

export class ToolbarFontSizeSelector extends createClass({
  Extends: FontSizeSelector,
  Implements: [ToolbarSelectorMix],
}) {
  static override className = 'ToolbarFontSizeSelector';

  declare private onChangeFontSize: ToolbarFontSizeSelectorConfig['onChangeFontSize'] | null;
  declare private onChangeDefaultSettings:
    | ToolbarFontSizeSelectorConfig['onChangeDefaultSettings']
    | null;

  constructor(config: ToolbarFontSizeSelectorConfig) {
    super(extend(config, toolbarSelectorDefaults));
  }

  override afterInitialize(): void {
    super.afterInitialize();
    bindHook(this, 'ChangeField', () => this.onChangeFontSize);
    bindHook(this, 'ChangeDefaultSettings', () => this.onChangeDefaultSettings);
  }
}

/**
 * There is no hook for default settings here, since this selector binds `ChangeField` alone.
 */
export interface ToolbarParagraphSelectorConfig
  extends ParagraphSelectorConfig,
    ToolbarItemHooks<ToolbarParagraphSelector> {
  onChangeParagraph?: Hook<ToolbarParagraphSelector, ListItem>;
}

export class ToolbarParagraphSelector extends createClass({
  Extends: ParagraphSelector,
  Implements: [ToolbarSelectorMix],
}) {
  static override className = 'ToolbarParagraphSelector';

  declare private onChangeParagraph: ToolbarParagraphSelectorConfig['onChangeParagraph'] | null;

  constructor(config: ToolbarParagraphSelectorConfig) {
    super(extend(config, toolbarSelectorDefaults));
  }

  override afterInitialize(): void {
    super.afterInitialize();
    bindHook(this, 'ChangeField', () => this.onChangeParagraph);
  }
}
