import { Eventer } from './Eventer.ts';
import { hitAreaPath } from './hitAreaPath.ts';
import { eleRect } from './measure.ts';

type GetElement = () => Element | null | undefined;

const svgNamespace = 'http://www.w3.org/2000/svg';

/**
 * Covers the way between a trigger and its popup with an invisible shape, so that the popup can stay
 * open while the pointer is on it. Emits "mouse-leave" when the pointer has left the shape.
 */
export class Bridge extends Eventer {
  readonly refTrigger: GetElement;
  readonly refAnchor: GetElement;
  svg: SVGSVGElement | null = null;
  path: SVGPathElement | null = null;
  isHoveringPath = false;

  constructor(refTrigger: GetElement, refAnchor: GetElement) {
    super();
    this.refTrigger = refTrigger;
    this.refAnchor = refAnchor;
  }

  readonly enterPath = (): void => {
    this.isHoveringPath = true;
  };

  readonly leavePath = (): void => {
    this.isHoveringPath = false;
    this.emit('mouse-leave');
  };

  /** Puts the shape on the page, or fits it to boxes that have changed. */
  append(): void {
    const trigger = this.refTrigger();
    const anchor = this.refAnchor();
    if (!trigger || !anchor) return;
    // A new shape wouldn't know of a pointer that rests on it.
    this.path ??= this.#createPath();
    this.path.setAttribute('d', hitAreaPath({ from: eleRect(trigger), to: eleRect(anchor) }));
  }

  #createPath(): SVGPathElement {
    const path = document.createElementNS(svgNamespace, 'path');
    path.addEventListener('mouseenter', this.enterPath);
    path.addEventListener('mouseleave', this.leavePath);
    this.svg = document.createElementNS(svgNamespace, 'svg');
    this.svg.classList.add('vlx-hit-area');
    this.svg.append(path);
    document.body.append(this.svg);
    return path;
  }

  remove(): void {
    this.svg?.remove();
    this.path?.removeEventListener('mouseenter', this.enterPath);
    this.path?.removeEventListener('mouseleave', this.leavePath);
    this.svg = null;
    this.path = null;
    // A shape that is gone reports no leaving.
    this.isHoveringPath = false;
  }

  isHovering(): boolean {
    return this.isHoveringPath;
  }

  destruct(): void {
    this.offAll();
  }
}
