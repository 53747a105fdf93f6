/*
 * Shows the older widget kit next to React: its icon classes, its layers and a dialog that grows
 * out of a button. Kit widgets are class instances bound to a DOM node, so the components here
 * reach them through refs and dispose of them by hand. Layer passes the arguments of show() from
 * one hook to the next: they are stored before showing and read again when the position is worked
 * out. Forms and menus of the kit come from two components of their own.
 */
import { useEffect, useRef } from 'react';
import styled from 'styled-components';
import {
  AutoHideClickHandler,
  animation,
  bindEscKeyHide,
  ClickHandler,
  Component,
  type ComponentConfig,
  calcPosition,
  createClass,
  type Direction,
  domUtils,
  Position,
  type ShowArgs,
  TriggerToggle,
} from 'webmail-ravelin';
import { CorVaneButton } from '#web/components/index.ts';
import { OlderKitForms } from '../OlderKitForms.tsx';
import { OlderKitMenus } from '../OlderKitMenus.tsx';
import { Specimen, Specimens } from '../Specimen.tsx';

export const title = 'Older widget kit';

/**
 * Each entry is the last part of a class name: "hr" becomes e_i_hr. The strings must match the
 * kit's style sheet exactly, and they double as React keys.
 */
const glyphs = [
  'alignleft',
  'aligncenter',
  'alignright',
  'alignjustify',
  'indent_increase',
  'indent_decrease',
  'textindent',
  'removeformat',
  'spellcheck',
  'image',
  'hr',
  'more',
  'qlink_edit',
  'qlink_unlink',
  'close',
  'close_bold',
  'misc_link_close',
  'delete',
  'select_radio',
  'select_checkbox',
  'm_arrow_right',
  'm_gray_dot',
  'editor_dd',
  'selector_dd',
  'list_circle',
  'list_disc',
  'list_square',
];

/**
 * These take the prefix e_i_list_ and the extra class e_i_img, unlike the entries in glyphs.
 */
const listStyles = ['decimal', 'lower_alpha', 'lower_roman', 'upper_alpha', 'upper_roman'];

const Icons = styled.div`
  display: flex;
  flex-wrap: wrap;
  gap: 4px;
  max-width: 480px;
`;

/**
 * The relative position makes the stage the reference for absolutely positioned children, and its
 * fixed size keeps room around the button for a layer to open.
 */
const Stage = styled.div`
  position: relative;
  display: grid;
  place-items: center;
  width: 280px;
  height: 180px;
`;

/** A layer as the kit's menus and option bars are: placed, animated, and closed by Escape. */
class Layer extends createClass({
  Extends: Component,
  Implements: [Position, AutoHideClickHandler, ClickHandler],
}) {
  /**
   * With declare, only the type is stated. An ordinary field could be set to undefined after
   * super() returns, wiping anything stored during it.
   */
  declare private showArgs: ShowArgs;

  constructor(config: ComponentConfig) {
    super(config);
    bindEscKeyHide(this);
  }

  override _beforeShow(args: ShowArgs) {
    // Stored before the call to super, so the arguments are in place for any positioning that
    // follows.
    this.showArgs = args;
    return super._beforeShow(args);
  }

  /**
   * Computes the styles from the layer, its parent element and the stored arguments. These are
   * spread last, so a layerNode or container among them would win over the ones given here.
   */
  override _fixPosition(): void {
    const container = this.el.parentElement;
    domUtils.setStyles(this.el, {
      ...calcPosition({ layerNode: this.el, container, ...this.showArgs }),
    });
  }

  /**
   * Focus moves to the layer before the opening animation starts, and the animation is returned so
   * that the caller can wait for it.
   */
  override _afterShow() {
    this.el.focus();
    return animation.animate(this.el, animation.dropdown(true));
  }

  override _doHide() {
    // The node is hidden only once the closing animation has finished; hiding it earlier would cut
    // the animation off.
    return animation.animate(this.el, animation.dropdown(false)).then(() => domUtils.hide(this.el));
  }

  override domClickHandler(): void {
    this.hide();
  }
}

class GrowingDialog extends createClass({ Extends: Component, Implements: [TriggerToggle] }) {}

/**
 * Kit markup as a string, because the layer node is created outside React. The _clk attribute
 * names the click action for the kit.
 */
const layerContent =
  '<div style="padding: 12px 16px">Closes on Escape <b class="e_i e_i_fs16 e_i_wrap e_i_b_hover e_i_close" title="Close" _clk="close"></b></div>';

function LayerAtButton({ direction }: { direction: Direction }) {
  const stageRef = useRef<HTMLDivElement>(null);
  const layerRef = useRef<Layer>(null);
  // Runs once after mounting, when the stage exists. The node is appended by hand, so React does
  // not know it and will not remove it; the layer gets cfg_remove_on_dispose for that, and the
  // cleanup disposes of the layer.
  useEffect(() => {
    if (!stageRef.current) return;
    const node = domUtils.append(
      stageRef.current,
      `<div class="e_l_wrap e_l_box_shadow" style="display: none">${layerContent}</div>`,
    );
    const layer = new Layer({ cfg_dom_node: node, cfg_remove_on_dispose: 1 });
    layerRef.current = layer;
    return () => layer.dispose();
  }, []);
  // For EAST the button moves to the left edge, which leaves most of the 280 pixels for a layer on
  // its right.
  return (
    <Stage ref={stageRef} style={{ justifyItems: direction === 'EAST' ? 'start' : 'center' }}>
      <CorVaneButton
        onClick={(event) =>
          layerRef.current?.show({ trigger: event.currentTarget, direction, verticalSpacing: 4 })
        }
      >
        Open
      </CorVaneButton>
    </Stage>
  );
}

/**
 * Here React renders and owns the dialog node, so cfg_remove_on_dispose is left out. Each click
 * makes a new GrowingDialog on the same node and disposes of it once the opening has finished,
 * which leaves the node free for the next click.
 */
function DialogFromButton() {
  const dialogRef = useRef<HTMLDivElement>(null);
  const toggle = (trigger: HTMLElement) => {
    if (!dialogRef.current) return;
    const dialog = new GrowingDialog({ cfg_dom_node: dialogRef.current });
    dialog.triggerOpen(trigger).then(() => dialog.dispose());
  };
  return (
    <Stage>
      <CorVaneButton onClick={(event) => toggle(event.currentTarget)}>Open again</CorVaneButton>
      <div ref={dialogRef} className="e_l_wrap e_l_box_shadow" style={{ left: 8, top: 8 }}>
        <div style={{ padding: 12 }}>Grows out of the button</div>
      </div>
    </Stage>
  );
}

export function Section() {
  return (
    <>
      <Specimens title="Icons">
        <Specimen label="e_i with a size and a glyph">
          <Icons>
            {glyphs.map((glyph) => (
              <b
                key={glyph}
                className={`e_i e_i_fs18 e_i_wrap e_i_b_hover e_i_${glyph}`}
                title={`e_i_${glyph}`}
              />
            ))}
          </Icons>
        </Specimen>
        <Specimen label="e_i_img">
          <Icons>
            {listStyles.map((name) => (
              <b
                key={name}
                className={`e_i e_i_img e_i_wrap e_i_b_hover e_i_list_${name}`}
                title={`e_i_list_${name}`}
              />
            ))}
          </Icons>
        </Specimen>
      </Specimens>
      <Specimens title="Layers">
        {(['SOUTH', 'NORTH', 'EAST'] as const).map((direction) => (
          <Specimen key={direction} label={direction}>
            <LayerAtButton direction={direction} />
          </Specimen>
        ))}
        <Specimen label="out of its trigger">
          <DialogFromButton />
        </Specimen>
      </Specimens>
      <OlderKitForms />
      <OlderKitMenus />
    </>
  );
}
