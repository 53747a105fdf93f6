/*
 * Opens a menu with a link form at a toolbar button and hands the submitted values to the owner's
 * `onSubmitLink`. A click with the value `exec` or a direct call of `showLinkMenu` toggles the
 * menu through the base class. What `onBeforeOpen` returns fills the form, and a submit runs
 * through validation, reading, hook and closing in that order.
 */
import type { FormValues } from '../../form/Form.ts';
import type { LinkForm, LinkValues } from './forms/LinkForm.ts';
import { LinkFormMenu } from './forms/LinkFormMenu.ts';
import type { ToolbarButton } from './ToolbarButtonMix.ts';
import { type MenuButtonSettings, ToolbarMenuButton } from './ToolbarMenuButton.ts';

export type ToolbarLinkButtonConfig = MenuButtonSettings<{
  onSubmitLink?: (this: ToolbarButton, values: LinkValues) => void;
}>;

/** Asks for the address of a link. */
export class ToolbarLinkButton extends ToolbarMenuButton {
  static override className = 'ToolbarLinkButton';

  declare private onSubmitLink: ToolbarLinkButtonConfig['onSubmitLink'] | null;
  declare private canShowMenu: unknown;

  constructor(config: ToolbarLinkButtonConfig) {
    super(config);
  }

  override initialize(config: ToolbarLinkButtonConfig): void {
    super.initialize(config);
    this.canShowMenu = true;
  }

  /** For the button's owner: the button itself opens its menu anyway. */
  setCanShowLinkMenu(canShow: unknown): void {
    this.canShowMenu = canShow;
  }

  canShowLinkMenu(): unknown {
    return this.canShowMenu;
  }

  override domClickHandler(value: string): void {
    if (value === 'exec') this.showLinkMenu();
  }

  showLinkMenu(): void {
    this.toggleMenu(
      () => ({ type: LinkFormMenu }),
      (menu) => ({
        SubmitLink: () => {
          const form = menu.getComponent() as LinkForm;
          // A rejected validation skips the steps after it, so the hook isn't called and the menu
          // stays open for corrections.
          form
            .validateFields()
            .then(() => form.getValues())
            .then((values) => {
              this.onSubmitLink?.call(this, values as FormValues & LinkValues);
              this.finish(menu);
            });
        },
        // Cancelling doesn't fire `ClickToolbarButton`, unlike `finish`.
        CancelLink: () => void menu.hide(),
      }),
      (initial) => {
        // Without a starting value the form gets an empty object. The same object serves both the
        // rendering and the fields.
        const values = (initial ?? {}) as Record<string, unknown>;
        return { renderArgs: values, formValues: values };
      },
    );
  }
}
