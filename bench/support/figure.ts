/** One line of a benchmark's report. */
export interface Figure {
  figure: string;
  value: string;
  /**
   * Left out for a figure that is only reported. `formatFigure` then prints no verdict.
   */
  aim?: Aim;
}

export interface Aim {
  text: string;
  isMet: boolean;
}

export function atMost(measured: number, limit: number, unit: string): Aim {
  // A value equal to the limit meets it, and NaN misses it.
  return { text: `at most ${limit} ${unit}`, isMet: measured <= limit };
}

export function atLeast(measured: number, limit: number, unit: string): Aim {
  return { text: `at least ${limit} ${unit}`, isMet: measured >= limit };
}

/** A duration and its limit, both in milliseconds. */
export function duration(figure: string, measuredMs: number, limitMs: number): Figure {
  // 4.256 becomes `4.26 ms` and 12.6 becomes `13 ms`. The aim compares the unrounded number, so
  // 16.4 shows as `16 ms` and still misses a limit of 16.
  const value = `${measuredMs.toFixed(measuredMs < 10 ? 2 : 0)} ms`;
  return { figure, value, aim: atMost(measuredMs, limitMs, 'ms') };
}

export function formatFigure({ figure, value, aim }: Figure): string {
  const verdict = aim ? ` (aim: ${aim.text}) ${aim.isMet ? 'met' : 'missed'}` : '';
  return `${figure}: ${value}${verdict}`;
}
