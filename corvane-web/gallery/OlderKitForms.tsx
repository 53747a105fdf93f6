/*
 * Shows the form widgets of an imperative, class-based kit inside React. Each entry of the widget
 * table pairs a piece of markup with a function that builds a widget on it; a small React
 * component appends the markup, runs that function and later disposes of the result. Two buttons
 * open dialogs instead, one around a form defined here and one around an upload that is only
 * simulated.
 */
import { useEffect, useRef } from 'react';
import {
  BooleanField,
  BooleanNumberField,
  BooleanSelectionMenuList,
  booleanFieldMix,
  booleanTextboxTpl,
  type Component,
  cellSettingsDialogTpl,
  checkboxTpl,
  createClass,
  Deferred,
  domUtils,
  Form,
  FormDialog,
  type FormValues,
  ImageUploadDialog,
  LabelSelector,
  type LabelSelectorConfig,
  leastButtonTpl,
  Menu,
  normalButtonTpl,
  selectorTpl,
  Textbox,
  textboxTpl,
} from 'webmail-ravelin';
import { CorVaneButton } from '#web/components/index.ts';
import { Specimen, Specimens } from './Specimen.tsx';

/**
 * Value and text are the same word, so the selector's default of 'White' names the first item.
 */
const colours = ['White', 'Light grey', 'Light blue', 'Light green'].map((text) => ({
  value: text,
  text,
}));

class ColourSelector extends LabelSelector {
  /**
   * The caller's config is spread last and wins over these defaults. The merge is shallow: a
   * caller that passes cfg_menu_config replaces the whole menu, colours included.
   */
  constructor(config: LabelSelectorConfig) {
    super({
      cfg_default_value: 'White',
      cfg_menu_config: {
        type: Menu,
        args: {
          cfg_component: {
            type: BooleanSelectionMenuList,
            args: {
              cfg_items: colours,
              cfg_icon_class: BooleanSelectionMenuList.defaultIconClass,
            },
          },
        },
      },
      ...config,
    });
  }
}

/**
 * The mixin goes onto a class of its own, so the form can use it while the specimen below uses the
 * plain ColourSelector.
 */
class OptionalColourSelector extends createClass({
  Extends: ColourSelector,
  Implements: [booleanFieldMix],
}) {}

class CellForm extends Form {
  /**
   * Binds fields to elements that are already in the form's markup, found by class under the
   * form's element. The class names therefore depend on the template given to the dialog, and the
   * field names are the keys that formValues uses.
   */
  override _initFields(): void {
    // Without "as const" the entries would widen to arrays of mixed strings and classes, and the
    // loop could not tell a name from a type.
    const fields = [
      ['width', BooleanNumberField, 'e_cell_width'],
      ['height', BooleanNumberField, 'e_cell_height'],
      ['backgroundColor', OptionalColourSelector, 'e_cell_background_color'],
      ['applyAll', BooleanField, 'e_cell_apply_all'],
    ] as const;
    for (const [name, type, className] of fields) {
      const cfg_dom_node = domUtils.find(this.el, `.${className}`);
      this.appendItem({ name, cfg_component_type: type, cfg_component_args: { cfg_dom_node } });
    }
  }

  /**
   * Hands the values back without sending them, as the gallery has nowhere to store them.
   */
  override _doSubmit(values: FormValues): unknown {
    return values;
  }
}

/**
 * Rejects whatever was typed, which keeps a textbox in its refused state.
 */
const missingName = () => Deferred.createRejectedDeferred({ msg: 'Choose another name' });

function openCellSettings(): void {
  const dialog = new FormDialog({
    cfg_class_name: 'e_d_wrap e_cell_d_wrap',
    cfg_content_render: cellSettingsDialogTpl,
    cfg_component: { type: CellForm },
  });
  // Only height and applyAll get a value; width and backgroundColor are left out, so the dialog
  // shows both filled and unfilled fields.
  dialog.show({ formValues: { height: 24, applyAll: true } });
}

function openImageUpload(): void {
  // The simulated upload is the only processor in the list, so a chosen picture goes through it
  // rather than to a server.
  const dialog = new ImageUploadDialog({
    cfg_component: { args: { cfg_uploader_args: { cfg_processsor_list: [uploadSlowly] } } },
  });
  // The listener is added before the dialog opens, so it is in place for the first upload.
  dialog.on('UploadImageSuccess', () => dialog.hide());
  dialog.show();
}

function uploadSlowly(): Deferred {
  const upload = new Deferred();
  // Even without a delay, the timer runs after this function has returned, so the caller can
  // attach its handlers before progress is reported. The upload then rests at half until it
  // resolves after 1.5 seconds.
  setTimeout(() => upload.progress(0.5));
  setTimeout(() => upload.resolve(), 1500);
  return upload;
}

/** A widget on markup of its own. */
function Widget({ markup, create }: { markup: string; create(node: HTMLElement): Component }) {
  const ref = useRef<HTMLDivElement>(null);
  // React renders only the empty outer div; the kit owns what is appended to it. The effect runs
  // again when markup or create changes identity, so both should be stable, as the module-level
  // table makes them. A function written inline in the JSX would rebuild the widget on every
  // render and lose what was typed.
  useEffect(() => {
    if (!ref.current) return;
    const node = domUtils.append(ref.current, markup);
    const widget = create(node);
    return () => {
      // The widget is disposed of while its node is still in the document, and the node goes
      // afterwards.
      widget.dispose();
      node.remove();
    };
  }, [markup, create]);
  return <div ref={ref} style={{ width: 280, minHeight: 52 }} />;
}

/**
 * The markup strings are made once, when the module loads; the widgets are made per mount.
 */
const widgets = [
  {
    label: 'Textbox',
    markup: textboxTpl({ cls: 'e_textbox_border', placeHolder: 'Address' }),
    create: (cfg_dom_node: HTMLElement) => new Textbox({ cfg_dom_node }),
  },
  {
    label: 'Textbox, refused',
    markup: textboxTpl({ cls: 'e_textbox_border', label: 'Name' }),
    create: (cfg_dom_node: HTMLElement) => {
      const textbox = new Textbox({
        cfg_dom_node,
        cfg_default_value: 'Table 1',
        cfg_validate_func: missingName,
      });
      // Validating at once shows the refusal without waiting for the user to type.
      textbox.validate();
      return textbox;
    },
  },
  {
    label: 'BooleanNumberField',
    markup: booleanTextboxTpl({ text: 'Cell width', maxlength: 5 }),
    create: (cfg_dom_node: HTMLElement) =>
      new BooleanNumberField({ cfg_dom_node, cfg_default_value: 120 }),
  },
  {
    label: 'BooleanField',
    markup: checkboxTpl({ text: 'Apply to all cells' }),
    create: (cfg_dom_node: HTMLElement) => new BooleanField({ cfg_dom_node }),
  },
  {
    label: 'LabelSelector',
    markup: selectorTpl({ cls: 'e_field_border' }),
    create: (cfg_dom_node: HTMLElement) => new ColourSelector({ cfg_dom_node }),
  },
];

/** The form half of the older widget kit. */
export function OlderKitForms() {
  return (
    <>
      <Specimens title="Fields">
        {widgets.map(({ label, markup, create }) => (
          <Specimen key={label} label={label}>
            <Widget markup={markup} create={create} />
          </Specimen>
        ))}
        <Specimen label="normalButtonTpl, leastButtonTpl">
          <div
            // biome-ignore lint/security/noDangerouslySetInnerHtml: markup of the kit's own templates.
            dangerouslySetInnerHTML={{
              __html: `${normalButtonTpl({ label: 'OK' })} ${leastButtonTpl({ label: 'Cancel' })}`,
            }}
          />
        </Specimen>
      </Specimens>
      <Specimens title="Dialogs">
        <Specimen label="FormDialog">
          <CorVaneButton onClick={openCellSettings}>Cell settings</CorVaneButton>
        </Specimen>
        <Specimen label="ImageUploadDialog">
          <CorVaneButton onClick={openImageUpload}>Upload a picture</CorVaneButton>
        </Specimen>
      </Specimens>
    </>
  );
}
