/*
 * Renders contributed views in a browser and checks which of them appear and how a failure is
 * contained. Each test builds its own contributions and hands them to Place, which provides them
 * through the context, so nothing depends on what the application registers.
 */
import { renderFeature } from 'corvane-testing/feature';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { type Contribution, Contributions, ContributionsContext, contributeView } from './index.ts';
import type { ViewPlaces } from './places.ts';

type Rules = ViewPlaces['mail.importantRules'];

const rules = { isLoading: false, actionLabel: '', rules: [], onAdd: () => undefined };
/**
 * Puts the label before what the place's children return, so the text "Shown from the place"
 * proves both that the view loaded and that it got its props.
 */
const showRules = (label: string) => (props: Rules) => (
  <div>
    {label} {props.children(rules)}
  </div>
);

function Place({ contributions }: { contributions: readonly Contribution[] }) {
  return (
    <ContributionsContext value={contributions}>
      <h1>Own content</h1>
      <Contributions
        place="mail.importantRules"
        props={{ children: () => 'from the place' }}
        otherwise={<p>Nothing contributed</p>}
      />
    </ContributionsContext>
  );
}

it('loads and shows only what the account is offered', async () => {
  const loadHidden = vi.fn(async () => showRules('Hidden'));
  const contributions = [
    contributeView('mail.importantRules', { isOffered: () => false, load: loadHidden }),
    contributeView('mail.importantRules', { load: async () => showRules('Shown') }),
  ];
  const { rerender } = await renderFeature(<Place contributions={contributions} />);
  await expect.element(page.getByText('Shown from the place')).toBeVisible();
  expect(loadHidden).not.toHaveBeenCalled();

  // Only the refused contribution is left, so the filtered list is empty and the place falls back
  // to its otherwise content.
  rerender(<Place contributions={contributions.slice(0, 1)} />);
  await expect.element(page.getByText('Nothing contributed')).toBeVisible();
});

it('confines a view that fails to load or crashes, and retries it', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  // Only the first call rejects. The retry calls load again and gets the view, which the last
  // expectation needs.
  const load = vi
    .fn(async () => showRules('Loaded at last'))
    .mockRejectedValueOnce(new Error('The chunk is gone.'));
  const contributions = [
    contributeView('mail.importantRules', { load }),
    contributeView('mail.importantRules', { load: async () => showRules('Neighbour') }),
  ];
  await renderFeature(<Place contributions={contributions} />);
  await expect.element(page.getByText('Own content')).toBeVisible();
  await expect.element(page.getByText('Neighbour from the place')).toBeVisible();
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect.element(page.getByText('Loaded at last from the place')).toBeVisible();
});
