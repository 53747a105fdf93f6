/**
 * Types the package's test list: Markdown input and expected HTML.
 */
declare module 'commonmark-spec' {
  export const tests: readonly {
    markdown: string;
    html: string;
    section: string;
    number: number;
  }[];
}
