/*
 * Turns the choices of a file input into `ChangeFile` events. Each input serves for one choice:
 * its change handler puts a fresh copy in its place, takes the files from the used one and then
 * fires. In `HTML5` mode the files themselves are passed on; otherwise the used input moves into a
 * hidden form, which is passed on in their place.
 */
import { Component, type ComponentConfig } from '../component/Component.ts';
import * as domUtils from '../dom/domUtils.ts';
import { env } from '../env/env.ts';
import type { UploadFile } from './QueuedFile.ts';

export interface UploadTriggerConfig extends ComponentConfig {
  /** The `accept` attribute of the file input. */
  cfg_accept_type?: string;
  /** Anything but `HTML5` passes each file on as a form that can be submitted. */
  cfg_upload_mode?: string;
}

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    FileDialogComplete: undefined;
    ChangeFile: ArrayLike<UploadFile>;
  }
}

/** An element with a file input inside. */
export class UploadTrigger extends Component {
  static override className = 'UploadTrigger';

  declare cfg_accept_type: string | undefined;
  declare cfg_upload_mode: string | undefined;
  declare private __sOuterHtml: string;
  declare private __oFormWrap: HTMLElement | null;

  constructor(config: UploadTriggerConfig) {
    super(config);
  }

  override initialize(config: UploadTriggerConfig): void {
    super.initialize(config);
    const input = domUtils.find(this.el, 'input[type=file]') as HTMLInputElement | null;
    if (!input) throw new Error(`${this.__CLASS_NAME} has no file input`);
    if (this.cfg_accept_type) input.accept = this.cfg_accept_type;
    // Read after `accept` is set, so that each fresh input carries it too.
    this.__sOuterHtml = domUtils.getOuterHtml(input);
    const isHtml5 = (this.cfg_upload_mode || env.uploadMode) === 'HTML5';
    this.__oFormWrap = isHtml5
      ? null
      : domUtils.append(this.el, '<div style="display: none"></div>');
    this.bindInput(input);
  }

  private bindInput(input: HTMLInputElement): void {
    const onChange = () => {
      this.fire('FileDialogComplete');
      // A fresh input also reports the same file when it is chosen again.
      const hadFocus = domUtils.isFocus(input);
      // The fresh input goes in while the old one still marks the place.
      const fresh = domUtils.after(input, this.__sOuterHtml) as HTMLInputElement;
      this.bindInput(fresh);
      domUtils.unbind(input, 'change', onChange);
      const chosen = this.takeFiles(input);
      if (hadFocus) fresh.focus();
      // Fired last, when the trigger is ready for the next choice.
      this.fire('ChangeFile', chosen);
    };
    domUtils.bind(input, 'change', onChange);
  }

  private takeFiles(input: HTMLInputElement): ArrayLike<UploadFile> {
    if (!this.__oFormWrap) {
      // The detached input still holds its files.
      domUtils.remove(input);
      return input.files ?? [];
    }
    const form = domUtils.append(
      this.__oFormWrap,
      '<form enctype="multipart/form-data" accept-charset="utf-8" method="post"></form>',
    ) as HTMLFormElement;
    // The input is moved and not copied, because it holds the choice.
    form.append(input);
    // Browsers give a made-up path here: `C:\fakepath\a.png` becomes `a.png`. There is one entry
    // for each form.
    return [{ form, name: input.value.split(/[/\\]/).at(-1) ?? '' }];
  }
}
