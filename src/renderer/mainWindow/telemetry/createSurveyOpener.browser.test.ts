/*
 * Checks that a survey about a view is closed once the user leaves that view, whether before or
 * after the survey has mounted. A fake plugin keeps the open surveys in a set, and the test calls
 * the mount callback itself.
 */
import { ORVIK } from 'corvane-orvik/dom';
import { expect, it, onTestFinished, vi } from 'vitest';
import { createSurveyOpener } from './createSurveyOpener.ts';

const file = { src: '', integrity: '' };
const settings = { configUrl: '', ui: { script: file, style: file } };

it.each([
  ['has opened', false],
  ['is loading', true],
])('closes a survey about a view that the user leaves while it %s', async (_, isLeftFirst) => {
  const shown = new Set<unknown>();
  const openSurvey = vi.fn(
    async (_: { onSurveyMounted: (isMounted: boolean) => void }) => undefined,
  );
  const closeSurvey = ({ id }: { id: unknown }) => shown.delete(id);
  const tracker = Object.assign(new ORVIK({ pid: 'p' }, 'key'), {
    use: () => ({ openSurvey, closeSurvey }),
  });
  const { href } = location;
  onTestFinished(() => history.replaceState(null, '', href));
  // Replacing the history entry fires currententrychange, which the opener listens for, without
  // loading another page.
  const leave = () => history.replaceState(null, '', '#reply');
  function mount() {
    shown.add('translation');
    openSurvey.mock.lastCall?.[0].onSurveyMounted(true);
  }

  createSurveyOpener(tracker, settings)({ id: 'translation', isAboutView: true });
  // The plugin loads asynchronously, so mounting has to wait until openSurvey was called and
  // lastCall holds its callback.
  await expect.poll(() => openSurvey.mock.calls.length).toBe(1);
  if (isLeftFirst) leave();
  mount();
  if (!isLeftFirst) {
    expect(shown.size).toBe(1);
    leave();
  }
  await expect.poll(() => shown.size).toBe(0);
});
