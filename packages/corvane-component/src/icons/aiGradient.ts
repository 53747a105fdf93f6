const svgNamespace = 'http://www.w3.org/2000/svg';

/** The id of the gradient in which the assistant's icons are painted. */
export const aiGradientId = 'svg-gradient-fill';

/** The gradient's colours, each with its place on the way. */
export const aiGradientStops = [
  ['0%', '#B521FF'],
  ['20%', '#654CFF'],
  ['69%', '#3266FF'],
  ['99%', '#007FFF'],
] as const;

function createElement(name: string, attributes: Record<string, string>, ...children: Element[]) {
  const element = document.createElementNS(svgNamespace, name);
  for (const [key, value] of Object.entries(attributes)) element.setAttribute(key, value);
  element.append(...children);
  return element;
}

/** Makes the definition of the gradient, from the bottom left to the top right of a shape. */
export function createAiGradientDefinition() {
  const gradient = createElement(
    'linearGradient',
    { id: aiGradientId, x1: '0%', y1: '100%', x2: '100%', y2: '0%' },
    ...aiGradientStops.map(([offset, color]) =>
      createElement('stop', { offset, 'stop-color': color }),
    ),
  );
  return createElement('defs', {}, gradient);
}

/**
 * Puts the gradient where it is never hidden. A reference takes the first element with its id, and
 * an icon painted by a gradient that stands in a hidden tab would be rendered empty.
 */
export function ensurePageAiGradient() {
  const marker = 'data-ai-gradient';
  if (document.body.querySelector(`:scope > svg[${marker}]`)) return;
  const holder = createElement(
    'svg',
    { [marker]: '', width: '0', height: '0', 'aria-hidden': 'true', style: 'position: absolute' },
    createAiGradientDefinition(),
  );
  document.body.prepend(holder);
}
