export interface AutoLogTarget {
  itemKey?: string;
  /** Records when the element comes into view. */
  exp?: boolean;
  /** `false` keeps clicks from being recorded. */
  clk?: boolean;
  /** `false` counts only the element itself, not its descendants. */
  whole?: boolean;
  text?: string;
  c1?: string;
  c2?: string;
  c3?: string;
  c4?: string;
}

/** Attributes that make the tracker record an element's clicks and exposures. */
export function autoLogTarget(target: AutoLogTarget): { 'data-autolog'?: string } {
  const { itemKey, exp, clk, whole, text, c1, c2, c3, c4 } = target;
  const query = Object.entries({
    key: itemKey,
    exp: exp === true && 'true',
    clk: clk === false && 'false',
    whole: whole === false && 'false',
    text,
    c1,
    c2,
    c3,
    c4,
  })
    .flatMap(([name, value]) =>
      // A lone surrogate, left by a truncated subject, would make the encoder throw.
      typeof value === 'string' ? `${name}=${encodeURIComponent(value.toWellFormed())}` : [],
    )
    .join('&');
  return query ? { 'data-autolog': query } : {};
}

/** Attributes that name the area in which the tracked elements inside are reported. */
export const autoLogContainer = ({ id }: { id: string }) => ({ 'data-autolog-container': id });
