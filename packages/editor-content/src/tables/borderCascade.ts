// Imported HTML is inert and has no computed styles, so the cascade of its inline styles is
// worked out here.

export type PhysicalSide = 'top' | 'right' | 'bottom' | 'left';
export type BorderComponent = 'width' | 'style' | 'color';

interface Declaration {
  value: string;
  important: boolean;
  /**
   * Position in the element's style list: the larger number was declared later.
   */
  order: number;
}
type Declarations = Map<string, Declaration>;
type SidesByGroup = Record<string, readonly PhysicalSide[]>;

/** Caches of one conversion, during which the document does not change. */
export interface CascadeState {
  declarations: WeakMap<HTMLElement, Declarations>;
  directions: WeakMap<HTMLElement, string>;
  borders: WeakMap<HTMLElement, Declarations>;
  /** A scratch style that lets the browser expand and normalize values. */
  probe: CSSStyleDeclaration;
}

const cssWideKeywords = new Set(['initial', 'inherit', 'unset', 'revert', 'revert-layer']);
const initialBorder = { width: 'medium', style: 'none', color: 'currentcolor' };
const allComponents = ['width', 'style', 'color'] as const;
/**
 * Splits "border-inline-start-width" into "border-inline-start" and "width". "border-top" gives a
 * group without a component, and "border-radius" does not match.
 */
const borderProperty =
  /^(border(?:-(?:top|right|bottom|left|(?:inline|block)(?:-start|-end)?))?)(?:-(width|style|color))?$/;
const physicalGroups: SidesByGroup = {
  border: ['top', 'right', 'bottom', 'left'],
  'border-top': ['top'],
  'border-right': ['right'],
  'border-bottom': ['bottom'],
  'border-left': ['left'],
};

export function createCascadeState(doc: Document): CascadeState {
  return {
    declarations: new WeakMap(),
    directions: new WeakMap(),
    borders: new WeakMap(),
    probe: doc.createElement('td').style,
  };
}

/**
 * Later calls get the same object back, so a returned map must not be altered.
 */
function cached<T>(cache: WeakMap<HTMLElement, T>, element: HTMLElement, compute: () => T): T {
  const value = cache.get(element) ?? compute();
  cache.set(element, value);
  return value;
}

function winsCascade(next: Declaration, current: Declaration | undefined): boolean {
  if (!current) return true;
  // Importance decides before order: a normal declaration at 5 loses to an important one at 2, but
  // beats a normal one at 2.
  return next.important === current.important ? next.order >= current.order : next.important;
}

/** The browser may not report `all` next to the longhands that override it. */
function isolateAllShorthand(element: HTMLElement, probe: CSSStyleDeclaration) {
  probe.cssText = element.getAttribute('style') ?? '';
  // The spread takes a snapshot of the names, because removing a property shifts the indexes of
  // the live list.
  for (const property of [...probe]) if (property !== 'all') probe.removeProperty(property);
  return probe;
}

/**
 * Reading `all` overwrites the shared probe, so a caller must not expect the probe to keep its
 * contents across this call.
 */
export function inlineCascade(element: HTMLElement, state: CascadeState): Declarations {
  return cached(state.declarations, element, () => {
    const declarations: Declarations = new Map();
    [...element.style].forEach((property, order) => {
      const style = property === 'all' ? isolateAllShorthand(element, state.probe) : element.style;
      const important = style.getPropertyPriority(property) === 'important';
      declarations.set(property, { value: style.getPropertyValue(property), important, order });
    });
    return declarations;
  });
}

/** Lets a form report the direction, which works in inert documents too. */
export function autoDirection(element: HTMLElement, state: CascadeState): string {
  return cached(state.directions, element, () => {
    const doc = element.ownerDocument.implementation.createHTMLDocument();
    const form = doc.body.appendChild(doc.createElement('form'));
    form.dir = 'auto';
    // The empty input takes its direction from the form, whose `auto` follows the cloned text, and
    // `dirname` submits it as "direction". It stands first, so get() finds its entry before any
    // from cloned inputs.
    form.innerHTML = '<input name="value" dirname="direction">';
    const contents = element.ownerDocument.createRange();
    // Selects the children without the element, so its own dir attribute has no influence.
    contents.selectNodeContents(element);
    form.append(contents.cloneContents());
    return new FormData(form).get('direction') === 'rtl' ? 'rtl' : 'ltr';
  });
}

export function inheritedStyle(
  element: HTMLElement,
  property: string,
  initial: string,
  state: CascadeState,
): string {
  // Walks from the element to the root. Keywords such as `inherit` and `unset` pass the question
  // to the parent, as does `currentcolor`; `initial` ends the walk.
  for (let owner: HTMLElement | null = element; owner; owner = owner.parentElement) {
    const declarations = inlineCascade(owner, state);
    const own = declarations.get(property);
    // In CSS, `all` does not affect direction.
    const all = property === 'direction' ? undefined : declarations.get('all');
    const winner = all && winsCascade(all, own) ? all : own;
    const value = winner?.value ?? (property === 'direction' ? owner.dir : '');
    if (value === 'initial') return initial;
    // The text of the ancestor that carries `auto` decides, not that of the starting element.
    if (value === 'auto') return autoDirection(owner, state);
    if (value && value !== 'currentcolor' && !cssWideKeywords.has(value)) return value;
  }
  return initial;
}

export function logicalBorderSides(element: HTMLElement, state: CascadeState): SidesByGroup {
  const writingMode = inheritedStyle(element, 'writing-mode', 'horizontal-tb', state);
  const isHorizontal = writingMode === 'horizontal-tb';
  const isRtl = inheritedStyle(element, 'direction', 'ltr', state) === 'rtl';

  const inline: PhysicalSide[] = isHorizontal ? ['left', 'right'] : ['top', 'bottom'];
  // Text in sideways-lr runs from bottom to top, so it is reversed for ltr, and rtl turns it back.
  // In horizontal rtl text the result is right, left, which makes border-inline-start the right
  // side.
  if (isRtl !== (writingMode === 'sideways-lr')) inline.reverse();
  const block: PhysicalSide[] = isHorizontal ? ['top', 'bottom'] : ['left', 'right'];
  if (writingMode.endsWith('-rl')) block.reverse();

  return {
    ...physicalGroups,
    'border-inline': inline,
    'border-inline-start': inline.slice(0, 1),
    'border-inline-end': inline.slice(1),
    'border-block': block,
    'border-block-start': block.slice(0, 1),
    'border-block-end': block.slice(1),
  };
}

/** The winning declaration of each physical longhand, such as "border-top-width". */
export function physicalBorderCascade(element: HTMLElement, state: CascadeState): Declarations {
  return cached(state.borders, element, () => {
    const { probe } = state;
    const cascade: Declarations = new Map();
    // Logical sides depend on the ancestors, so they are worked out only once a logical property
    // turns up.
    let groups = physicalGroups;
    for (const [property, declaration] of inlineCascade(element, state)) {
      const [, group, named] = borderProperty.exec(property) ?? [];
      if (!group) continue;
      if (!(group in groups)) groups = logicalBorderSides(element, state);

      // Has to follow logicalBorderSides, which may use the same probe to read `all` on an
      // ancestor.
      probe.cssText = '';
      // The top side stands in for whichever side is meant: "2px solid red" is split into its
      // three components here and then assigned to the real sides.
      probe.setProperty(named ? `border-top-${named}` : 'border-top', declaration.value);
      for (const component of named ? [named] : allComponents) {
        const value = cssWideKeywords.has(declaration.value)
          ? declaration.value
          : probe.getPropertyValue(`border-top-${component}`);
        for (const side of groups[group] ?? []) {
          const longhand = `border-${side}-${component}`;
          // Logical and physical declarations meet under one key. In rtl text, a later
          // border-inline-start-width replaces border-right-width. A value that the probe rejected
          // is empty and leaves the earlier winner in place.
          if (value && winsCascade(declaration, cascade.get(longhand))) {
            cascade.set(longhand, { ...declaration, value });
          }
        }
      }
    }
    return cascade;
  });
}

/** Empty when the element says nothing about it, so that the caller's fallback applies. */
export function resolveBorderValue(
  element: HTMLElement,
  side: PhysicalSide,
  component: BorderComponent,
  state: CascadeState,
): string {
  const read = (from: HTMLElement) =>
    physicalBorderCascade(from, state).get(`border-${side}-${component}`)?.value;
  let owner = element;
  // Follows `inherit` upwards for this one longhand and stops at the root element at the latest.
  while (read(owner) === 'inherit' && owner.parentElement) owner = owner.parentElement;
  const value = read(owner);
  if (value && value !== 'revert-layer') {
    return cssWideKeywords.has(value) ? initialBorder[component] : value;
  }
  // An element without a declaration yields the empty string. If `inherit` led to an ancestor
  // without one, the initial value counts instead, such as "none" for the style.
  return owner === element ? '' : initialBorder[component];
}
