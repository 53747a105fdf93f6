import { tokens } from 'corvane-design-tokens';
import { afterEach, expect, it } from 'vitest';
import { render } from 'vitest-browser-react';
import { CorVaneButton } from '../components/button/CorVaneButton.ts';
import { createKeptStyles } from './createKeptStyles.tsx';
import { KitThemeProvider } from './KitThemeProvider.tsx';

const keptStyles = /\.ant-btn.*data-ant-cssinjs-cache-path\{content:"/s;

afterEach(() => {
  localStorage.clear();
  for (const element of document.head.querySelectorAll('style')) {
    if (keptStyles.test(element.textContent)) element.remove();
  }
});

it('keeps the styles of the first start for later ones of the same build', async () => {
  const started = Promise.withResolvers<void>();
  const First = createKeptStyles('one', started.promise);
  await render(
    <First>
      <KitThemeProvider tokens={tokens}>
        <CorVaneButton>Send</CorVaneButton>
      </KitThemeProvider>
    </First>,
  );
  started.resolve();
  await started.promise;

  createKeptStyles('two', started.promise);
  expect(document.head.textContent).not.toMatch(keptStyles);
  createKeptStyles('one', started.promise);
  expect(document.head.firstElementChild?.textContent).toMatch(keptStyles);

  localStorage.setItem('antd-styles', '{broken');
  expect(() => createKeptStyles('one', started.promise)).not.toThrow();
});
