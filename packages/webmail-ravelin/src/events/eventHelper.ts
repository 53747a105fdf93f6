import { findSelfOrParents } from '../dom/find.ts';

/** The nearest element that names a command, and that command; empty when there is none. */
export type MarkedElement = { node: HTMLElement; value: string } | { node?: never; value?: never };

function createLookup(attribute: string) {
  return (start: Node, root: Element): MarkedElement => {
    const node = findSelfOrParents(start, `[${attribute}]`, root);
    return node ? { node, value: node.getAttribute(attribute) ?? '' } : {};
  };
}

/** Markup names the command of an element in one attribute for each kind of input. */
export const eventHelper = {
  getClick: createLookup('_clk'),
  getMousedown: createLookup('_msdn'),
  getMouseup: createLookup('_msup'),
  getContextMenu: createLookup('_ctxmu'),
  getDblClick: createLookup('_dblclk'),
};
