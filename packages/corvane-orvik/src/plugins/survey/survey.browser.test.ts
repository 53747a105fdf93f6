/*
 * Runs the survey plugin in a browser through a real tracker, with the surveys coming from a
 * mocked fetch and the UI from script and style blobs. The script's factory returns shared spies,
 * so the tests see what the plugin passes to the UI. The digest test has to run first: it expects
 * that no UI script has set its global yet, and later tests load one that stays.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { ORVIK } from '../../dom/ORVIK.ts';
import { ORVIKPluginSurvey } from './ORVIKPluginSurvey.ts';
import { updateStorage, XdomainStorageKeys } from './storage/surveyStore.ts';
import type { OutsideFile, Survey, SurveyConfig } from './types.ts';
import type { SurveyUi } from './ui/loadPlugin.ts';
import { createMask } from './ui/preview.ts';

const loadUI = vi.fn<SurveyUi['loadUI']>(() => 'shown');
const hasOpen = vi.fn<SurveyUi['hasOpen']>(() => false);
const destoryUI = vi.fn<SurveyUi['destoryUI']>();
// The UI script runs outside this module and can reach the spies only through a global.
Object.assign(globalThis, { testSurveyUi: { loadUI, hasOpen, destoryUI } });

async function toFile(content: string, type: string): Promise<OutsideFile> {
  // The digest covers the same UTF-8 bytes that the Blob holds; with its prefix it has the form of
  // an integrity attribute.
  const digest = await crypto.subtle.digest('SHA-384', new TextEncoder().encode(content));
  const src = URL.createObjectURL(new Blob([content], { type }));
  return { src, integrity: `sha384-${new Uint8Array(digest).toBase64()}` };
}
const script = await toFile('ORVIKPluginSurveyUI = () => testSurveyUi', 'text/javascript');
const style = await toFile('.survey {}', 'text/css');

/** A tracker whose project has these surveys. */
function register(surveys: Survey[], config: SurveyConfig = {}) {
  // Builds a new Response for each call, since a body can be read only once.
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () =>
    Response.json({ success: true, data: { rows: surveys } }),
  );
  // `config` comes last, so a test can replace the UI files.
  const settings = { configUrl: 'https://surveys.example', ui: { script, style }, ...config };
  return new ORVIK({ pid: 'p' }, 'key').use(ORVIKPluginSurvey, settings);
}

afterEach(() => {
  vi.restoreAllMocks();
  // The UI spies live as long as the module, so their calls must be emptied for the exact counts
  // in the tests.
  vi.clearAllMocks();
});

it('runs no UI that differs from its digest', async () => {
  // The style's digest is well formed but belongs to other content, so the browser refuses to run
  // the script.
  const changed = { script: { ...script, integrity: style.integrity }, style };
  const { openSurvey } = register([{ id: 'a' }], { ui: changed, notAutoSend: true });
  expect(await openSurvey({ id: 'a' })).toBe(false);
  expect(globalThis).not.toHaveProperty('ORVIKPluginSurveyUI');
});

it('opens a survey on request until the user has answered it', async () => {
  // Other test files store surveys in the same database.
  const id = crypto.randomUUID();
  const { openSurvey, closeSurvey } = register([{ id, formSchema: { title: 'A' } }], {
    notAutoSend: true,
  });
  const onSubmit = vi.fn();
  // The second request starts before the first has loaded the UI; both must be shown, yet with a
  // single script element.
  const [first, second] = [openSurvey({ id, onSubmit }), openSurvey({ id })];
  expect(await Promise.all([first, second])).toEqual([undefined, undefined]);
  // The requests resolve before the UI has been called, hence the polling.
  await expect.poll(() => loadUI.mock.calls.length).toBe(2);
  const [survey, utils] = loadUI.mock.calls[0] ?? [];
  expect(survey?.formSchema).toEqual({ id, title: 'A' });
  expect(survey?.options).toMatchObject({ loadForce: true, mountContainer: null, onSubmit });
  expect(document.querySelectorAll(`script[src="${script.src}"]`)).toHaveLength(1);
  closeSurvey({ id, reason: 'x' });
  expect(destoryUI).toHaveBeenCalledWith(id, { reason: 'x' });

  // Recording the answer isn't awaited, so the test waits for the entry to appear before it asks
  // again.
  utils?.setFrequency({ id, type: 'submit' });
  await expect
    .poll(() => utils?.getStorage(XdomainStorageKeys.UnOpenSurvey))
    .toContainEqual(expect.objectContaining({ id }));
  const onSurveyMounted = vi.fn();
  await openSurvey({ id, onSurveyMounted });
  // The refused request reports false to its callback, and the UI count stays at 2.
  await expect.poll(() => onSurveyMounted.mock.calls).toEqual([[false]]);
  expect(loadUI).toHaveBeenCalledTimes(2);
});

it('opens by itself what the rules choose, once', async () => {
  const setting = (triggerWay: string) => ({ formSchema: { triggerSetting: { triggerWay } } });
  // Only the last may open: the first has the same trigger but is closed, and the second has
  // triggerWay '2'.
  const surveys = [
    { id: 'closed', status: 'closed', ...setting('0') },
    { id: 'requested', ...setting('2') },
    { id: 'everywhere', ...setting('0') },
  ];
  register(surveys);
  await expect.poll(() => loadUI.mock.calls.length).toBe(1);
  expect(loadUI.mock.lastCall?.[0]).toMatchObject({
    formSchema: { id: 'everywhere' },
    options: { initOpen: true },
  });
  // Changing the URL makes the plugin choose again. As the UI now claims to be open, it only logs,
  // and the count stays at 1.
  hasOpen.mockReturnValueOnce(true);
  const log = vi.spyOn(console, 'log').mockReturnValue();
  history.replaceState(null, '', '#next');
  await expect.poll(() => log.mock.calls).toContainEqual(['有插件已打开.', 'everywhere']);
  expect(loadUI).toHaveBeenCalledTimes(1);
});

it('renders a survey into the page', async () => {
  const error = vi.spyOn(console, 'error').mockReturnValue();
  const { renderEmbed, getSchemaById } = register([{ id: 'b' }], { notAutoSend: true });
  const formSchema = { title: 'Given' };
  await renderEmbed({ id: 'b', formSchema });
  expect(error).toHaveBeenCalledWith('mountContainer 不能为空');
  const request = { id: 'b', mountContainer: document.body, formSchema, config: 1 };
  expect(await renderEmbed(request)).toBe('shown');
  expect(loadUI.mock.lastCall?.[0]).toMatchObject({ formSchema, options: { config: 1 } });
  // A given formSchema makes fetching needless. This has to be checked before getSchemaById(),
  // which does fetch.
  expect(fetch).not.toHaveBeenCalled();
  // The rejection is a bare string rather than an Error, so toBe compares it directly.
  await expect(getSchemaById({})).rejects.toBe('请输入id');
  expect(await getSchemaById({ id: 'b' })).toEqual({ id: 'b' });
});

it('says on the page that a survey is being previewed', async () => {
  const request = { id: 'x', pid: 'other', href: location.pathname, date: Date.now() + 60_000 };
  // The first request is dated 1970, the second a minute ahead. The second names project 'other'
  // while the tracker has 'p', which is what the banner reports.
  await updateStorage('SurveyPreview', () => [{ ...request, date: 1 }, request]);
  register([]);
  const banner = () => document.getElementById('orvik-tracker-plugin-sruvey-preview-banner');
  await expect.poll(() => banner()?.textContent).toBe('目标地址不属于当前项目，预览失效 结束预览');
  // A second call must take the place of the banner shown, as the lookup by id would otherwise
  // still find the first text.
  createMask('Second ', () => undefined);
  expect(banner()?.textContent).toBe('Second 结束预览');
  banner()?.remove();
  // The database outlives this test, and a request left there could show a banner in others.
  await updateStorage('SurveyPreview', () => []);
});
