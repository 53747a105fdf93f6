import type { RenderFeatureOptions } from 'corvane-testing/feature';

const withNewerView = (enable: boolean): RenderFeatureOptions => ({
  features: {
    mailBodyRendererV2: {
      enable,
      toggle: () => {
        throw new Error('The view of this test is fixed.');
      },
    },
  },
});

/** For `describe.each`: what a mail's body does is the same in both of its views. */
export const bothBodyViews = [
  { view: 'newer', options: withNewerView(true) },
  { view: 'older', options: withNewerView(false) },
];
