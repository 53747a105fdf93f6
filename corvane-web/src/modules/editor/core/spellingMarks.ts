import { bodySpecialClassNames } from 'corvane-core-sdk';

/** The browser's spelling check knows neither the user's company nor the quoted sender's. */
export const spellingMarksStyle = `
:is(.${bodySpecialClassNames.signature}, .${bodySpecialClassNames.quote}) {
  &::spelling-error, *::spelling-error { text-decoration: none; }
}`;
