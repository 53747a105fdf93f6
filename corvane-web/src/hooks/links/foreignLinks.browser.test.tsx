import { renderFeature } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { useOpenForeignLink } from '#web/hooks/index.ts';

const urls = {
  Own: 'https://www.northmere.example/a',
  Other: 'https://northmere.example.evil.example/',
};

function Links() {
  const openForeignLink = useOpenForeignLink();
  return Object.entries(urls).map(([name, url]) => (
    <button type="button" key={name} onClick={() => openForeignLink({ url })}>
      {name}
    </button>
  ));
}

it('opens links of the organisation at once, and others after a look at their host', async () => {
  const { backend } = await renderFeature(<Links />, {
    bridge: { 'shell.openInBrowser': () => undefined },
  });
  const opened = () => backend.callsOf('shell.openInBrowser').flat();
  const click = (name: string) => page.getByRole('button', { name }).click();
  await click('Own');
  await expect.poll(opened).toEqual([urls.Own]);
  await click('Other');
  const question = page.getByRole('dialog', { name: 'Open this link?' });
  await expect.element(question).toMatchTextContent('northmere.example.evil.example');
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(question).not.toBeInTheDocument();
  expect(opened()).toEqual([urls.Own]);
  await click('Other');
  await question.getByRole('button', { name: 'Open link' }).click();
  await expect.poll(opened).toEqual([urls.Own, urls.Other]);
});
