/*
 * Builds the dialogs for the settings of tables, of cells and of the colours of odd and even rows.
 * Each dialog pairs a form class with a template, and the form puts its fields on elements that it
 * finds by their class names. A class name in `getFieldRows` therefore has to match one in the
 * markup of that dialog, and both have to be changed together.
 */
import { createClass } from '../../../class/createClass.ts';
import { extend } from '../../../class/extend.ts';
import type { DialogConfig } from '../../../dialog/Dialog.ts';
import { FormDialog } from '../../../dialog/FormDialog.ts';
import * as domUtils from '../../../dom/domUtils.ts';
import { BooleanField } from '../../../form/BooleanField.ts';
import { BooleanNumberField } from '../../../form/BooleanNumberField.ts';
import { booleanFieldMix } from '../../../form/booleanFieldMix.ts';
import { type FieldDescriptor, Form } from '../../../form/Form.ts';
import {
  cellSettingsDialogTpl,
  interlaceSettingsDialogTpl,
  tableSettingsDialogTpl,
} from '../../../templates/dialogs.ts';
import {
  FontColorSelector,
  type FontColorSelectorConfig,
} from '../../toolbar/menus/FontColorSelector.ts';
import { BooleanPixelSelector } from '../menus/PixelSelector.ts';

/** A colour that a check box switches on. */
export class BooleanColorSelector extends createClass({
  Extends: FontColorSelector,
  Implements: [booleanFieldMix],
}) {
  static override className = 'BooleanColorSelector';

  constructor(config: FontColorSelectorConfig) {
    super(
      extend(config, {
        cfg_default_value: 'ffffff',
        cfg_menu_align: 'RIGHT' as const,
        cfg_trigger_selector: '.e_selector',
      }),
    );
  }
}

/**
 * `_initFields` takes these apart by position, so their order matters. A row without a default
 * passes `undefined` on.
 */
type FieldRow = [
  name: string,
  type: FieldDescriptor['cfg_component_type'],
  className: string,
  defaultValue?: unknown,
];

/** A form whose fields are on the elements of these classes. */
abstract class SettingsForm extends Form {
  /**
   * A method also works if the fields are made while a base constructor still runs, when an
   * instance field of the subclass would not be set yet.
   */
  abstract getFieldRows(): FieldRow[];

  override _initFields(): void {
    for (const [name, cfg_component_type, className, cfg_default_value] of this.getFieldRows()) {
      // Searches only below the form's own element, so the same class elsewhere on the page
      // doesn't matter.
      const cfg_dom_node = domUtils.find(this.el, `.${className}`);
      const cfg_component_args = { cfg_dom_node, cfg_default_value };
      this.appendItem({ name, cfg_component_type, cfg_component_args });
    }
  }
}

/**
 * Both sizes use the pixel selector and so offer 0 to 5 pixels. Only the border colour names a
 * default here, black.
 */
export class TableSettingsForm extends SettingsForm {
  static override className = 'TableSettingsForm';

  override getFieldRows(): FieldRow[] {
    return [
      ['borderSize', BooleanPixelSelector, 'e_table_border_size'],
      ['borderColor', BooleanColorSelector, 'e_table_border_color', '000000'],
      ['cellSpacing', BooleanPixelSelector, 'e_table_cell_spacing'],
    ];
  }
}

/**
 * Width and height are number fields, not limited to the short list of the pixel selector.
 * `applyAll` is a plain BooleanField, with `true` as its default.
 */
export class CellSettingsForm extends SettingsForm {
  static override className = 'CellSettingsForm';

  override getFieldRows(): FieldRow[] {
    return [
      ['width', BooleanNumberField, 'e_cell_width'],
      ['height', BooleanNumberField, 'e_cell_height'],
      ['backgroundColor', BooleanColorSelector, 'e_cell_background_color'],
      ['applyAll', BooleanField, 'e_cell_apply_all', true],
    ];
  }
}

/**
 * Two independent colours, each with its own check box, so one kind of row can be coloured without
 * the other.
 */
export class InterlaceSettingsForm extends SettingsForm {
  static override className = 'InterlaceSettingsForm';

  override getFieldRows(): FieldRow[] {
    return [
      ['oddColor', BooleanColorSelector, 'e_row_odd_color'],
      ['evenColor', BooleanColorSelector, 'e_row_even_color'],
    ];
  }
}

/**
 * The three dialogs differ only in their class name, form and template. `config` may be left out,
 * as nothing in it is required.
 */
export class TableSettingsFormDialog extends FormDialog {
  static override className = 'TableSettingsFormDialog';

  constructor(config: DialogConfig = {}) {
    super(
      extend(config, {
        cfg_class_name: 'e_d_wrap e_table_d_wrap',
        cfg_component: { type: TableSettingsForm },
        cfg_content_render: tableSettingsDialogTpl,
      }),
    );
  }
}

/**
 * CellSettingsForm looks for classes that start with `e_cell_`, which the template named here has
 * to provide.
 */
export class CellSettingsFormDialog extends FormDialog {
  static override className = 'CellSettingsFormDialog';

  constructor(config: DialogConfig = {}) {
    super(
      extend(config, {
        cfg_class_name: 'e_d_wrap e_cell_d_wrap',
        cfg_component: { type: CellSettingsForm },
        cfg_content_render: cellSettingsDialogTpl,
      }),
    );
  }
}

/**
 * Another dialog of this kind needs the same three parts: a form with its rows, a template with
 * the matching classes, and a class name for the wrapper.
 */
export class InterlaceSettingsFormDialog extends FormDialog {
  static override className = 'InterlaceSettingsFormDialog';

  constructor(config: DialogConfig = {}) {
    super(
      extend(config, {
        cfg_class_name: 'e_d_wrap e_interlace_d_wrap',
        cfg_component: { type: InterlaceSettingsForm },
        cfg_content_render: interlaceSettingsDialogTpl,
      }),
    );
  }
}
