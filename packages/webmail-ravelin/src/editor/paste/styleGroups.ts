/** Attributes without an effect on computed styles, besides that of the rules they match. */
const neutralAttributes = new Set(
  'class colspan headers height href id rowspan src title width'.split(' '),
);

/**
 * Returns a function that gives elements the same number if they must have the same computed style,
 * sizes aside: the same rules match them, and they have the same attributes and such a parent.
 */
export function createStyleGroups(body: Element, rulesOf: ReadonlyMap<Element, unknown>) {
  const numbers = new Map<unknown, number>();
  const groups = new Map<Element, number>();

  function toNumber(key: unknown): number {
    const number = numbers.get(key) ?? numbers.size;
    numbers.set(key, number);
    return number;
  }

  return function getGroup(element: Element): number {
    const known = groups.get(element);
    if (known !== undefined) return known;
    const { parentElement: parent, tagName } = element;
    const parentGroup = parent && element !== body ? getGroup(parent) : '';
    let key = `${parentGroup} ${tagName} ${toNumber(rulesOf.get(element))}`;
    for (const { name, value } of element.attributes) {
      if (!neutralAttributes.has(name)) key += `\0${name}=${value}`;
    }
    const group = toNumber(key);
    groups.set(element, group);
    return group;
  };
}
