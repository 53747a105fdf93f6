const inherited =
  /^(?:color|font|line-height|letter|word|text-(?!decoration|overflow)|white-space|direction|visibility|list-style|border-(?:collapse|spacing)|overflow-wrap|tab-size)/;

/** Whether an element passes the property on to those inside it. */
export function isInheritedStyle(name: string): boolean {
  return inherited.test(name);
}
