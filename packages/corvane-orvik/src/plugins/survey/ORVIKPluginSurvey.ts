import type { Core } from '../../core/Core.ts';
import { isFields } from '../../core/values.ts';
import { PreviewDataKey } from './storage/surveyStore.ts';
import { getORVIKPluginSurveyCore, type SurveyCore } from './surveyCore.ts';
import type { FormSchema, SurveyConfig, SurveyId } from './types.ts';
import { findPluginUI, getPluginUI, loadPlugin, type UiOptions } from './ui/loadPlugin.ts';
import { _load, currentVersion } from './ui/loadSurvey.ts';
import { type PreviewRequest, previewInit } from './ui/preview.ts';

export type OpenRequest = UiOptions & { id: SurveyId; autoTrigger?: boolean };
export type EmbedRequest = OpenRequest & { formSchema?: FormSchema };

export interface SurveyOperations {
  /** Resolves to false if the survey or the UI can't be loaded. */
  openSurvey: (request: OpenRequest) => Promise<false | undefined>;
  closeSurvey: (request?: { id?: SurveyId; [option: string]: unknown }) => void;
  /** Renders a survey into `mountContainer`. */
  renderEmbed: (request: EmbedRequest) => Promise<unknown>;
  destoryEmbed: SurveyOperations['closeSurvey'];
  getSchemaById: (request: { id?: SurveyId }) => Promise<FormSchema | undefined>;
}

/** What callers get that pass no callbacks of their own. */
const defaultHooks: UiOptions = { onSurveyMounted: () => undefined };

/** Set while an author previews a survey on this page. */
let isPreviewing = false;

const isCurrent = (request: unknown): request is PreviewRequest =>
  isFields(request) &&
  Number(request.date) > Date.now() &&
  typeof request.href === 'string' &&
  location.href.includes(request.href);

/** Opens what the rules choose for this page, or the survey that its author previews. */
async function init(core: SurveyCore, config: SurveyConfig): Promise<void> {
  if (!config.pid || config.notAutoSend) return;
  try {
    await core.utils.init();
  } catch {
    console.log('不弹问卷');
    return;
  }
  if (isPreviewing) return;
  const preview = (await core.getStorage(PreviewDataKey)).find(isCurrent);
  if (preview) {
    isPreviewing = true;
    return previewInit(preview, core, config);
  }
  const schema = await core.getSchema();
  // Most pages have none, and need no UI.
  if (!schema) return;
  const ui = await getPluginUI(config);
  if (ui.hasOpen(schema.id, true)) {
    console.log('有插件已打开.', schema.id);
    return;
  }
  await _load(schema, { initOpen: true, currentVersion }, core, config);
}

/** Calls back each time the page's URL has changed. */
function onUrlChanged(callback: () => void): void {
  let { href } = location;
  navigation.addEventListener('currententrychange', () => {
    if (location.href === href) return;
    href = location.href;
    callback();
  });
}

async function openSurvey(
  core: SurveyCore,
  config: SurveyConfig,
  request: OpenRequest,
): Promise<false | undefined> {
  const { id, autoTrigger } = request;
  const own = { mountContainer: null, loadForce: true, currentVersion };
  try {
    const [schema] = await Promise.all([
      core.getSchema({ id, ...(autoTrigger && { autoTrigger }), scriptTriggered: true }),
      loadPlugin(config),
    ]);
    // Resolves once the UI has it; what becomes of it there is the UI's business.
    await getPluginUI(config);
    _load(schema, { ...own, ...defaultHooks, ...request }, core, config).catch(reportFailure);
    return undefined;
  } catch {
    return false;
  }
}

async function renderEmbed(
  core: SurveyCore,
  config: SurveyConfig,
  request: EmbedRequest,
): Promise<unknown> {
  const { id, mountContainer, autoTrigger, formSchema, ...others } = request;
  if (!mountContainer) {
    console.error('mountContainer 不能为空');
    return undefined;
  }
  const own = { mountContainer, loadForce: true, currentVersion };
  const [schema] = await Promise.all([
    formSchema ?? core.getSchema({ id, ...(autoTrigger && { autoTrigger }) }),
    loadPlugin(config),
  ]);
  return _load(schema, { ...own, ...defaultHooks, ...others }, core, config);
}

async function getSchemaById(
  core: SurveyCore,
  { id }: { id?: SurveyId },
): Promise<FormSchema | undefined> {
  if (!id) throw '请输入id';
  return structuredClone(await core.getSchema({ id, autoTrigger: false }));
}

function reportFailure(error: unknown): void {
  console.warn('[ORVIK] plugin-survey', error);
}

/** Shows surveys: by itself where their rules say so, and when the page opens them. */
export function ORVIKPluginSurvey(tracker: Core, given: SurveyConfig = {}): SurveyOperations {
  tracker.setConfig('plugin_survey', { ...given });
  const ofTracker = tracker.getConfig('plugin_survey');
  const settings: SurveyConfig = { ...(isFields(ofTracker) && ofTracker) };
  const pid = settings.pid ?? tracker.getConfig('pid');
  const config: SurveyConfig = { ...settings, ...(pid ? { pid: String(pid) } : {}) };
  const core = getORVIKPluginSurveyCore(tracker, config);
  const start = () => void init(core, config).catch(reportFailure);
  start();
  // The user waits for the new view, and not for a survey.
  onUrlChanged(() => requestIdleCallback(start, { timeout: 2000 }));

  const closeSurvey: SurveyOperations['closeSurvey'] = ({ id, ...options } = {}) =>
    findPluginUI(config)?.destoryUI(id, options);
  return {
    openSurvey: (request) => openSurvey(core, config, request),
    closeSurvey,
    renderEmbed: (request) => renderEmbed(core, config, request),
    destoryEmbed: closeSurvey,
    getSchemaById: (request) => getSchemaById(core, request),
  };
}
