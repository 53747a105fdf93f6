/** In dark mode the core wraps each color in a variable whose fallback is the real color. */
const darkColorVariable = /var\(--darkColor[^,()]*,\s*(?!\s)((?:[^()]|\([^()]*\))*)\)/g;

export const withLightColors = (css: string) => css.replace(darkColorVariable, '$1');

/** The declaration text of those inline properties. Only a relative position is ever carried. */
export function readStyles(element: HTMLElement, properties: readonly string[]): string {
  const { style } = element.ownerDocument.createElement('span');
  for (const property of properties) {
    const value = withLightColors(element.style.getPropertyValue(property));
    if (value && value !== 'initial' && (property !== 'position' || value === 'relative')) {
      style.setProperty(property, value);
    }
  }
  return style.cssText;
}

export function writeStyles(element: HTMLElement, declarations: string | undefined): void {
  if (declarations) element.style.cssText += declarations;
}
