/*
 * Drives proofreading in a browser through the compose page: the tests type, click and press keys,
 * then look at the body's text, the underlines and the panel. Every test but the one about late
 * loading begins with `startWriting`, which renders the page with the feature on and puts the
 * caret in the body. The text and the underlines are polled, because corrections and check results
 * may land some time after the keys.
 */
import { renderFeature } from 'corvane-testing/feature';
import { createRef } from 'react';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { CompactComposePage, type CompactComposePageHandle } from '#web/modules/compose/index.ts';
import { inputMethod } from '#web/modules/editor/testing/renderEditor.tsx';
import { ContributionsContext, contributeView } from '#web/service/contributions/index.ts';
import { proofreadingContributions } from './index.ts';

const body = () => page.getByRole('textbox', { name: 'Message body' });
/**
 * The pattern stops before a plural ending, so it fits one suggestion as well as three. Waiting
 * for a count is also a way to wait for the checks.
 */
const openButton = (count: number) =>
  page.getByRole('button', { name: new RegExp(`^Proofreading: ${count} suggestion`) });
const panel = () => page.getByRole('complementary', { name: 'Proofreading' });
/** The first paragraph, which stands before the signature. */
const readText = () =>
  body().element().querySelector('div')?.textContent.replaceAll('\u00A0', ' ').trim();
/**
 * `readText` trims the paragraph, so expected texts leave out a space that was typed last.
 */
const text = () => expect.poll(readText);

/** The underlined words, found by what stands above each underline. */
function readUnderlined(): string[] {
  const underlines = document.querySelectorAll('[data-testid="proofreading-underlines"] > span');
  return [...underlines].map((underline) => {
    const { left, right, top } = underline.getBoundingClientRect();
    // The word is read back from the layout. For an underline from 100 to 130 with its top at 50,
    // the points are (101, 46) and (129, 46): 4 px up is where the letters stand, and 1 px inside
    // each end keeps the point off the neighbouring characters.
    const start = document.caretPositionFromPoint(left + 1, top - 4);
    const end = document.caretPositionFromPoint(right - 1, top - 4);
    // A point outside the viewport has no caret position. Such an underline stays in the list as
    // an empty string, so a comparison still notices it.
    if (!start || !end) return '';
    const range = document.createRange();
    range.setStart(start.offsetNode, start.offset);
    range.setEnd(end.offsetNode, end.offset);
    return range.toString();
  });
}
const underlined = () => expect.poll(readUnderlined);

const newMail = { to: [], subject: 'Berth 12' };

async function startWriting(settings?: object, html = '') {
  const feature = await renderFeature(<div />, { features: { enableEditorProofreading: true } });
  const { settingsV2 } = feature.sdk.settingsSDK;
  if (settings) {
    await settingsV2.update({ editorProofreadingSettings: JSON.stringify({ en_US: settings }) });
  }
  const composer = feature.sdk.mailSDK.createComposeNewMailRM({
    ...newMail,
    ...(html && { body: { content: html, contentType: 'html' } }),
  });
  const pageRef = createRef<CompactComposePageHandle>();
  feature.rerender(
    <ContributionsContext value={proofreadingContributions}>
      <div style={{ width: 900, height: 600 }}>
        <CompactComposePage ref={pageRef} composer={composer} onClose={() => undefined} />
      </div>
    </ContributionsContext>,
  );
  // The button shows up once the view has loaded, so no test types before proofreading is there.
  await expect.element(openButton(0)).toBeVisible();
  await body().click({ position: { x: 40, y: 20 } });
  return { ...feature, composer, pageRef };
}

it('capitalises while the user types, and leaves a correction that was undone', async () => {
  await startWriting();
  await userEvent.keyboard('hello there. i think ');
  await text().toBe('Hello there. I think');
  await userEvent.keyboard('so. maybe ');
  await text().toBe('Hello there. I think so. Maybe');
  // One undo takes back the capital alone and leaves the typed word.
  await userEvent.keyboard('{Control>}z{/Control}');
  await text().toBe('Hello there. I think so. maybe');
  // Backspace removes the space after "maybe" and the next space completes the word a second time,
  // yet it must stay as the user left it.
  await userEvent.keyboard('{Backspace} not ');
  await text().toBe('Hello there. I think so. maybe not');
});

it('corrects what was typed before its code had loaded', async () => {
  // Holds back the view's code until `resolve`, so the sentence below is typed with no session
  // running.
  const loading = Promise.withResolvers<void>();
  const slowContribution = contributeView('compose.besideEditor', {
    async load() {
      await loading.promise;
      return (await import('./panel/ComposeProofreading.tsx')).ComposeProofreading;
    },
  });
  const { sdk, rerender } = await renderFeature(<div />);
  const composer = sdk.mailSDK.createComposeNewMailRM(newMail);
  rerender(
    <ContributionsContext value={[slowContribution]}>
      <CompactComposePage composer={composer} onClose={() => undefined} />
    </ContributionsContext>,
  );
  await body().click({ position: { x: 40, y: 20 } });
  await userEvent.keyboard('i think so. we know i');
  const send = page.getByRole('button', { name: 'Send', exact: true });
  // The focus leaves the body before the code arrives, to show that the late corrections don't
  // pull it back.
  (send.element() as HTMLElement).focus();
  loading.resolve();
  // The last "i" stays small because nothing has ended that word yet. The space typed before "do"
  // does so later.
  await text().toBe('I think so. We know i');
  await expect.element(send).toHaveFocus();
  (body().element() as HTMLElement).focus();
  await userEvent.keyboard(' do ');
  await text().toBe('I think so. We know I do');
});

it('capitalises the first word of a paragraph, however fast it is typed', async () => {
  await startWriting();
  await userEvent.keyboard('hello there.{Enter}thanks for it.{Enter}see you');
  // Only the first three elements are compared, as the signature comes after them. "See" has its
  // capital although "you" is still unfinished.
  const paragraphs = () =>
    [...body().element().querySelectorAll('div')].slice(0, 3).map((each) => each.textContent);
  await expect.poll(paragraphs).toEqual(['Hello there.', 'Thanks for it.', 'See you']);
});

it('corrects nothing that an input method or a dead key composes', async () => {
  await startWriting();
  await inputMethod.compose('hello ');
  // The composed text holds a finished first word and a lone "i", both of which would be corrected
  // if they came from plain keys.
  await inputMethod.compose('hello i ');
  await inputMethod.commit('hello i ');
  await inputMethod.compose('に');
  await inputMethod.commit('日本。');
  await userEvent.keyboard('so i');
  await inputMethod.compose('´');
  await inputMethod.commit('´');
  // Plain keys are corrected again: "so" after the Japanese full stop and "i'm" get their
  // capitals, while the "i" before the composed accent stays small.
  await userEvent.keyboard(" and i'm ");
  await text().toBe("hello i 日本。So i´ and I'm");
});

it('underlines mistakes, and corrects the one that is clicked as one undo step', async () => {
  await startWriting();
  await userEvent.keyboard('We was late. She don’t mind.{Enter}');
  await underlined().toEqual(['was', 'don’t']);
  const second = document.querySelectorAll('[data-testid="proofreading-underlines"] > span')[1];
  const { left, top } = second?.getBoundingClientRect() ?? new DOMRect();
  const area = body().element().getBoundingClientRect();
  // `click` counts from the corner of the body, so the body's own place is subtracted. The point
  // lies 8 px into the word and 4 px above its underline, on the letters.
  await body().click({ position: { x: left + 8 - area.left, y: top - 4 - area.top } });
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /^Replace/ })
    .click();
  await text().toBe("We was late. She doesn't mind.");
  await underlined().toEqual(['was']);
  // A single undo must bring back both the old word and its underline.
  await userEvent.keyboard('{Control>}z{/Control}');
  await text().toBe('We was late. She don’t mind.');
  await underlined().toEqual(['was', 'don’t']);
});

it('lists the issues for the keyboard, and keeps the focus there', async () => {
  await startWriting();
  await userEvent.keyboard('We was late. She don’t mind. He have time.{Enter}');
  await expect.element(openButton(3)).toBeVisible();
  await userEvent.keyboard('{F7}');
  const issue = (name: string) => panel().getByRole('button', { name, exact: true });
  await expect.element(issue('Grammar was were')).toBeVisible();
  const first = issue('Grammar was were').element();
  // The number of stops before the first issue isn't fixed. Twelve is the ceiling, so an issue
  // that can't be reached fails at the `aria-pressed` check instead of looping for good.
  for (let tabs = 0; tabs < 12 && document.activeElement !== first; tabs += 1) {
    await userEvent.keyboard('{Tab}');
  }
  await userEvent.keyboard('{Enter}');
  await expect.element(issue('Grammar was were')).toHaveAttribute('aria-pressed', 'true');
  // The second stop after the chosen issue ignores it: "was" loses its underline but stays in the
  // text. The first stop, used further down, replaces the word.
  await userEvent.keyboard('{Tab}{Tab}{Enter}');
  await underlined().toEqual(['don’t', 'have']);
  await expect.element(issue("Grammar don’t doesn't")).toHaveFocus();
  await userEvent.keyboard('{Tab}{Enter}');
  await text().toBe("We was late. She doesn't mind. He have time.");
  await expect.element(issue('Grammar have has')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(body()).toHaveFocus();
});

it('leaves the focus in the text after clicks in the panel, and in the panel after keys', async () => {
  await startWriting();
  await userEvent.keyboard('We was late. She don’t mind. He have time. ');
  await openButton(3).click();
  await panel().getByRole('button', { name: 'Replace “was” with “were”' }).click();
  await text().toBe('We were late. She don’t mind. He have time.');
  const list = panel().element().querySelector('[data-virtuoso-scroller]') as HTMLElement;
  // Clicks 10 px above the lower end of the list. The keys that follow must still reach the body.
  await userEvent.click(list, { position: { x: 40, y: list.clientHeight - 10 } });
  await userEvent.keyboard('Good.');
  await text().toBe('We were late. She don’t mind. He have time. Good.');
  const acceptAll = panel().getByRole('button', { name: 'Accept all' });
  (acceptAll.element() as HTMLElement).focus();
  // Right after the words, Enter would still belong to them.
  await userEvent.keyboard('{Tab}{Shift>}{Tab}{/Shift}{Enter}');
  await text().toBe("We were late. She doesn't mind. He has time. Good.");
  // No issue is left to hold the focus, so it goes to the selected tab and not back to the text.
  await expect.element(panel().getByRole('tab', { selected: true })).toHaveFocus();
});

it('scrolls to the issue that is chosen in the panel', async () => {
  // The 120 lines are far taller than the page, so the mistake at the top can be scrolled out of
  // view.
  await startWriting(undefined, '<div>The ship is here.</div>'.repeat(120));
  await userEvent.keyboard('{Control>}{Home}{/Control}We was late.{Enter}');
  await openButton(1).click();
  const area = body().element().parentElement as HTMLElement;
  area.scrollTop = area.scrollHeight;
  // Nothing is underlined while the mistake is out of view, so the underline that comes back below
  // shows that the text has scrolled.
  await underlined().toEqual([]);
  await panel().getByRole('button', { name: 'Grammar was were', exact: true }).click();
  await underlined().toEqual(['was']);
  await expect.element(body().getByText('We was late.')).toBeInViewport();
});

it('accepts all issues as one undo step, but none that a filter hides', async () => {
  await startWriting();
  await userEvent.keyboard('We was late. She don’t mind.{Enter}');
  await openButton(2).click();
  const acceptAll = panel().getByRole('button', { name: 'Accept all' });
  // Neither mistake is a clarity issue, so this filter leaves nothing to accept.
  await panel().getByRole('button', { name: 'Clarity', exact: true }).click();
  await expect.element(acceptAll).not.toBeInTheDocument();
  await panel().getByRole('button', { name: 'All', exact: true }).click();
  await acceptAll.click();
  await text().toBe("We were late. She doesn't mind.");
  // The undo keys work on the body only when it has the focus, which the panel's buttons may have
  // taken.
  await body().click({ position: { x: 40, y: 20 } });
  await userEvent.keyboard('{Control>}z{/Control}');
  await text().toBe('We was late. She don’t mind.');
});

it('says once in the panel that the service is down, while writing goes on', async () => {
  const { backend } = await startWriting();
  const failure = { status: 503 };
  // Lets up to fifty checks fail, so that the service stays down through the typing below until
  // `reset`.
  await backend.control.failNext({ request: 'ProofreadingCheck', failure, times: 50 });
  await userEvent.keyboard('we was late. They was late.{Enter}');
  await openButton(0).click();
  const notice = panel().getByText(/can't be checked right now/);
  await expect.element(notice).toBeVisible();
  await expect.element(panel().getByRole('status')).toContainElement(notice.element());
  await body().click({ position: { x: 40, y: 20 } });
  await userEvent.keyboard('{Home}so i ');
  // Both capitals appear while the checks fail, because automatic correction doesn't wait for the
  // service.
  await text().toBe('So I We was late. They was late.');
  expect(notice.elements()).toHaveLength(1);

  await backend.control.reset({});
  // New text brings a new check, and its success takes the notice away.
  await userEvent.keyboard('{End} It were late.{Enter}');
  await expect.element(notice).not.toBeInTheDocument();
  // The other sentences hold mistakes as well, so the list isn't compared as a whole.
  await underlined().toContain('was');
});
