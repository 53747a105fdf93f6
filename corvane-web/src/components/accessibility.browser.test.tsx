import { KitThemeProvider } from 'corvane-component';
import { dark, tokens } from 'corvane-design-tokens';
import { findAccessibilityFaults } from 'corvane-testing/feature';
import { describe, expect, it } from 'vitest';
import * as dialogs from '../../gallery/sections/dialogs.tsx';
import * as floating from '../../gallery/sections/floating.tsx';
import { sections } from '../../gallery/sections.ts';
import { CorVaneGlobalStyle } from './CorVaneGlobalStyle.ts';
import { renderInKit } from './testing/renderInKit.tsx';

/** Text that is still fading in has too little contrast. */
const noMotion = '* { animation-duration: 0s !important; transition-duration: 0s !important; }';

/** A popup takes a few frames to place itself before it shows. */
async function popupsShow() {
  for (let frame = 0; frame < 8; frame += 1) await new Promise(requestAnimationFrame);
}

describe.each(Object.entries({ light: tokens, dark }))('in %s', (_, theme) => {
  const renderSection = (Section: (typeof sections)[number]['Section']) =>
    renderInKit(
      <KitThemeProvider tokens={theme}>
        <CorVaneGlobalStyle />
        <main>
          <style>{noMotion}</style>
          <Section />
        </main>
      </KitThemeProvider>,
    );

  it.each(sections)('the gallery’s section "$title" is accessible', async ({ Section }) => {
    const { container } = await renderSection(Section);
    // Text of disabled controls may be pale; here a sample of it stands alone.
    const exclude = [...container.querySelectorAll('figure')].filter((sample) =>
      sample.textContent.endsWith('colorTextDisabled'),
    );
    expect(await findAccessibilityFaults({ include: [container], exclude })).toEqual([]);
  });

  it.each([dialogs, floating])('what opens in "$title" is accessible', async ({ Section }) => {
    const openers = async () => {
      const screen = await renderSection(Section);
      return { screen, buttons: [...screen.container.querySelectorAll('button:enabled')] };
    };
    const { screen: first, buttons } = await openers();
    await first.unmount();
    let opened = 0;
    for (const index of buttons.keys()) {
      const { screen, buttons: fresh } = await openers();
      (fresh[index] as HTMLElement).click();
      await popupsShow();
      const include = [...document.body.children].filter(
        (element) => !element.contains(screen.container) && element.textContent,
      );
      if (include.length > 0) {
        opened += 1;
        expect(await findAccessibilityFaults({ include })).toEqual([]);
      }
      await screen.unmount();
    }
    expect(opened).toBeGreaterThan(3);
  });
});
