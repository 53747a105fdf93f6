import { splitStyleText } from './styleText.ts';

/** Whether two elements have the same inline style, whatever the order of its declarations. */
export function isSameStyle(a: HTMLElement, b: HTMLElement): boolean {
  const [declarationsOfA, declarationsOfB] = [a, b].map((element) =>
    splitStyleText(element.style.cssText).map(([name, value]) => `${name}:${value}`),
  ) as [string[], string[]];
  return (
    declarationsOfA.length === declarationsOfB.length &&
    declarationsOfA.every((declaration) => declarationsOfB.includes(declaration))
  );
}

/** Whether two elements have the same tag and attributes. */
export function isSameElement(a: HTMLElement, b: HTMLElement): boolean {
  if (a.tagName !== b.tagName || a.attributes.length !== b.attributes.length) return false;
  return [...a.attributes].every(({ name, value }) =>
    name === 'style' ? isSameStyle(a, b) : b.getAttribute(name) === value,
  );
}
