/*
 * Turns a toolbar configuration into live buttons and ties them to an editor. On setup the parsed
 * configs are rendered, paired with the resulting elements and made into child components, and
 * this list of entries then serves lookup, state updates and folding. Editor events refresh the
 * buttons, while a button's `ClickToolbarButton` restores the saved selection and is passed on to
 * whoever listens here. Folding measures the buttons and hides those that don't fit. Keyboard
 * handling looks up the controls in the DOM at each key press, so buttons hidden or disabled since
 * are skipped.
 */
import { Component, type ComponentConfig } from '../../component/Component.ts';
import * as domUtils from '../../dom/domUtils.ts';
import { isElement } from '../../dom/find.ts';
import { getMessage } from '../../i18n/ravelinI18next.ts';
import { toolbarTpl } from '../../templates/editorChrome.ts';
import type { Editor, EditorToolbar, EditorToolbarConfig, ToolbarButtonConfig } from '../types.ts';
import { foldToolbar } from './foldToolbar.ts';
import { parseToolbarConfig } from './parseToolbarConfig.ts';
import type { ToolbarItemHooks, ToolbarItemMembers } from './ToolbarButtonMix.ts';
import { ToolbarCommonButton } from './ToolbarCommonButton.ts';
import { toggleToolbarButton } from './toggleToolbarButton.ts';
import { toolbarButtonType } from './toolbarButtonType.ts';

export interface ToolbarManagerConfig
  extends EditorToolbarConfig,
    Pick<Partial<ComponentConfig>, 'cfg_remove_on_dispose'> {
  /** In a menu, or a copy of the toolbar that floats above the text. */
  cfg_is_secondary?: 0 | 1;
}

type ToolbarItem = Component & Partial<ToolbarItemMembers> & ToolbarItemHooks<Component>;

/**
 * One position in the toolbar. `item` is null for a separator, which still takes part when folding
 * is worked out.
 */
interface Entry {
  config: ToolbarButtonConfig;
  element: HTMLElement;
  item: ToolbarItem | null;
}

const controlSelector = '[role=button], button, input';

/** Creates the buttons of a toolbar, and keeps them up to date with the editor. */
export class ToolbarManager extends Component implements EditorToolbar {
  static override className = 'ToolbarManager';

  declare cfg_get_editor: () => Editor;
  declare cfg_buttons: readonly ToolbarButtonConfig[];
  declare cfg_toolbar: string;
  declare cfg_is_secondary: ToolbarManagerConfig['cfg_is_secondary'];
  declare private entries: Entry[];
  declare private bar: HTMLElement;
  declare private stopFollowing: () => void;
  declare private addedControls: MutationObserver | undefined;

  constructor(config: ToolbarManagerConfig) {
    super(config);
  }

  override initialize(config: ToolbarManagerConfig): void {
    super.initialize(config);
    this.entries = [];
    // A placeholder that lets `dispose` call it even before `afterInitialize` has put the real one
    // here.
    this.stopFollowing = () => undefined;
  }

  override afterInitialize(): void {
    super.afterInitialize();
    const configs = parseToolbarConfig(this.cfg_toolbar, this.cfg_buttons);
    const items = configs.map(({ cfg_component_html }) => ({
      cfg_component_html: typeof cfg_component_html === 'string' ? cfg_component_html : '',
    }));
    // The floating copy has a frame of its own.
    const wrap = domUtils.find(this.el, '.e_editor_toolbar_wrap') ?? this.el;
    domUtils.setHtml(wrap, toolbarTpl({ items }));
    this.bar = domUtils.find(this.el, '.e_editor_toolbar') ?? this.el;
    this.bar.setAttribute('role', 'toolbar');
    this.bar.setAttribute('aria-label', getMessage('editor.toolbar'));
    // Configs and elements are paired by position, so the template has to give each config exactly
    // one child, in order. A config without an element is dropped.
    const elements = [...this.bar.children] as HTMLElement[];
    this.entries = configs.flatMap((config, at) => {
      const element = elements[at];
      return element ? { config, element, item: this.createItem(config, element) } : [];
    });
    this.setUpKeys();

    const editor = this.cfg_get_editor();
    const onChangeNode = () => this.updateItems();
    editor.on('ChangeNode AfterSetContent', onChangeNode);
    // The two names given to `on` in one string are taken off one by one. A disposed editor is
    // left alone.
    this.stopFollowing = () => {
      if (editor.objectDisposed) return;
      editor.offByFunc('ChangeNode', onChangeNode);
      editor.offByFunc('AfterSetContent', onChangeNode);
    };
    this.updateItems();
  }

  getItem(name: string): ToolbarItem | undefined {
    return this.entries.find(({ config }) => config.name === name)?.item ?? undefined;
  }

  /** Brings each button to the state of the editor's commands. */
  updateItems(): void {
    for (const { item } of this.entries) item?.onNodeChange?.call(item, this.cfg_get_editor());
  }

  setEditable(isEditable: unknown): void {
    this.bar.inert = !isEditable;
    const mask = domUtils.find(this.el, '.e_editor_toolbar_mask');
    if (isEditable) domUtils.hide(mask);
    else domUtils.show(mask);
  }

  collectButtons(): void {
    const width = domUtils.getWidth(this.bar);
    // A toolbar that isn't laid out has no width, and folding against 0 could hide buttons for no
    // reason.
    if (width <= 0) return;
    // Buttons folded by an earlier run are shown first, since an element that isn't displayed
    // measures 0 and would be judged by a wrong width.
    for (const { element } of this.entries) toggleToolbarButton(this, element, true);
    const measured = this.entries.map(({ config, element }) => ({
      name: config.name,
      width: getWidthWithMargins(element),
      isSeparator: config.cfg_button_type === toolbarButtonType.SEPARATOR,
      members: getMembers(config),
    }));
    for (const [at, isVisible] of foldToolbar(measured, width).entries()) {
      const entry = this.entries[at];
      if (entry && !isVisible) toggleToolbarButton(this, entry.element, false);
    }
  }

  /** Moves the keyboard's focus from the text to the first button. */
  focusFirstButton(): void {
    this.getControls()[0]?.focus();
  }

  override dispose(): void {
    this.stopFollowing();
    this.addedControls?.disconnect();
    this.entries = [];
    super.dispose();
  }

  private createItem(config: ToolbarButtonConfig, element: HTMLElement): ToolbarItem | null {
    if (config.cfg_button_type === toolbarButtonType.SEPARATOR) return null;
    const { cfg_component_type: ItemClass = ToolbarCommonButton, cfg_component_args } = config;
    // The element comes last, so `cfg_component_args` can't replace it.
    const item: ToolbarItem = new ItemClass({
      ...cfg_component_args,
      cfg_dom_node: element,
    } as never);
    item.on('ClickToolbarButton', () => {
      // The choice may have disposed the menu that this toolbar is in.
      if (this.objectDisposed) return;
      // The selection is restored before the event is passed on, so listeners find the editor's
      // range in place.
      this.cfg_get_editor().restoreBakRange();
      this.fire('ClickToolbarButton');
    });
    return this.registerChild(item);
  }

  /** Tab goes past the toolbar. Alt+F10 leads from the text to it, and Escape leads back. */
  private setUpKeys(): void {
    const leaveTabOrder = () => {
      for (const control of domUtils.find(this.bar, controlSelector, true)) control.tabIndex = -1;
    };
    leaveTabOrder();
    // The host renders items of its own later.
    this.addedControls = new MutationObserver((changes) => {
      const added = changes.flatMap(({ addedNodes }) => [...addedNodes]).filter(isElement);
      const hasControl = (element: Element) =>
        element.matches(controlSelector) || element.querySelector(controlSelector);
      if (!added.some(hasControl)) return;
      leaveTabOrder();
      // New controls may have changed the widths, so the bar is folded again. A secondary toolbar
      // isn't folded here.
      if (!this.cfg_is_secondary) this.collectButtons();
    });
    // Attributes aren't watched, so the `tabIndex` writes in `leaveTabOrder` don't call the
    // observer again.
    this.addedControls.observe(this.bar, { childList: true, subtree: true });
    for (const control of domUtils.find(this.bar, controlSelector, true)) {
      // A selector is named by the value that it shows, and described by its title.
      const showsValue = control.classList.contains('e_selector');
      if (control.title && !showsValue) control.setAttribute('aria-label', control.title);
    }
    this.on('keydown', (evt) => this.handleKey(evt));
    if (this.cfg_is_secondary) return;
    this.bar.setAttribute('aria-keyshortcuts', 'Alt+F10');
    const keyNav = this.cfg_get_editor().getKeyNav();
    keyNav.addShortcut('alt+f10', 'focustoolbar');
    keyNav.on('KeyCommand', ({ command, evt }) => {
      // Other commands come through the same event, and a disposed toolbar must not take the
      // focus.
      if (command !== 'focustoolbar' || this.objectDisposed) return;
      evt.preventDefault();
      this.focusFirstButton();
    });
  }

  private handleKey(evt: KeyboardEvent): void {
    const controls = this.getControls();
    const index = controls.indexOf(evt.target as HTMLElement);
    const current = controls[index];
    // A key pressed outside the usable controls gives index -1, hence no control, and is left
    // alone.
    if (!current) return;
    if (evt.key === 'Escape') {
      // Returns without stopping the event, so a menu around this toolbar can still react to
      // Escape.
      if (this.cfg_is_secondary) return;
      this.cfg_get_editor().restoreBakRange();
    } else if (evt.key === 'ArrowDown') {
      (domUtils.find(current, '[_clk=open]') ?? current).click();
    } else {
      // With five controls, ArrowRight on index 4 gives (4 + 1) % 5 = 0, and ArrowLeft on index 0
      // gives -1, which `at` reads as the last one.
      const targets: Record<string, number> = {
        ArrowLeft: index - 1,
        ArrowRight: (index + 1) % controls.length,
        Home: 0,
        End: -1,
      };
      const next = targets[evt.key];
      // Compared with undefined, since 0 is a valid target. Keys without a target keep their
      // normal effect.
      if (next === undefined) return;
      controls.at(next)?.focus();
    }
    evt.preventDefault();
    evt.stopPropagation();
  }

  /**
   * Looks the controls up anew at each call. `offsetParent` is null for one that isn't displayed.
   */
  private getControls(): HTMLElement[] {
    return domUtils
      .find(this.bar, controlSelector, true)
      .filter(
        (control) => control.getAttribute('aria-disabled') !== 'true' && control.offsetParent,
      );
  }
}

/**
 * Lists the names that a collapsing group stands for: `bold italic` gives `bold` and `italic`.
 * Other buttons give undefined.
 */
function getMembers({ buttonType, cfg_component_args: args }: ToolbarButtonConfig) {
  if (buttonType !== toolbarButtonType.COLLAPSE) return undefined;
  return (args as { cfg_button_list?: string }).cfg_button_list?.split(' ');
}

/**
 * `offsetWidth` leaves out the margins: a button 28 wide with margins of 2px and 4px counts as 34.
 */
function getWidthWithMargins(element: HTMLElement): number {
  const { marginLeft, marginRight } = getComputedStyle(element);
  return element.offsetWidth + Number.parseFloat(marginLeft) + Number.parseFloat(marginRight);
}
