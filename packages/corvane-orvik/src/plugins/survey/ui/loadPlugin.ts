import { parseSecureUrl } from '../parseSecureUrl.ts';
import type { SurveyCore } from '../surveyCore.ts';
import type { FormSchema, OutsideFile, SurveyConfig, SurveyId } from '../types.ts';

/** Settings and callbacks that the UI gets with a survey. */
export interface UiOptions {
  /** The survey opens by itself. */
  initOpen?: boolean;
  /** Where it is rendered; null lets it float above the page. */
  mountContainer?: Element | null;
  /** It was requested, so the UI doesn't decide again. */
  loadForce?: boolean;
  config?: unknown;
  pluginConfig?: unknown;
  currentVersion?: string;
  /** Called with false if there is nothing to show. */
  onSurveyMounted?: (isMounted: boolean) => void;
  onSubmit?: () => void;
  [option: string]: unknown;
}

export interface SurveyUi {
  loadUI(
    survey: { formSchema: FormSchema; options: UiOptions; surveyConfig: SurveyConfig },
    utils: SurveyCore['utils'],
  ): unknown;
  hasOpen(id: SurveyId | undefined, isExact: boolean): boolean;
  destoryUI(id: SurveyId | undefined, options: Record<string, unknown>): void;
}

type AmdRequire = (names: string[], onLoaded: (ui: () => SurveyUi) => void) => void;

const page = globalThis as unknown as {
  ORVIKPluginSurveyUI?: () => SurveyUi;
  define?: { amd?: unknown };
  require?: AmdRequire;
};
const amdModule = '@qor/orvik-tracker-plugin-survey-ui/index';
const amdTimeoutMs = 30_000;

let loading: Promise<boolean> | undefined;
const instances = new Map<string, SurveyUi>();

/** Loads one file. A script or style sheet that differs from its digest is not used. */
export function _loadSource(
  { src, integrity }: OutsideFile,
  kind: 'script' | 'link' = 'script',
): Promise<true> {
  return new Promise((resolve, reject) => {
    if (!parseSecureUrl(src) || !integrity) return reject(false);
    const element = document.createElement(kind);
    const shared = { integrity, crossOrigin: 'anonymous' };
    element.onload = () => resolve(true);
    element.onerror = () => {
      element.remove();
      reject(false);
    };
    if (kind === 'script') {
      Object.assign(element, { ...shared, charset: 'utf-8', async: true, src });
      (document.body ?? document.documentElement).append(element);
    } else {
      Object.assign(element, { ...shared, type: 'text/css', rel: 'stylesheet', href: src });
      document.head.append(element);
    }
  });
}

/** Takes the UI from the page's module loader, if it has one: the script then sets no global. */
async function takeFromModuleLoader(): Promise<void> {
  const { define, require } = page;
  if (!define?.amd || !require) return;
  await new Promise<void>((resolve) => {
    setTimeout(resolve, amdTimeoutMs);
    require([amdModule], (ui) => {
      page.ORVIKPluginSurveyUI = ui;
      resolve();
    });
  });
}

/** Loads what renders surveys, once for the page. A later call repeats a load that failed. */
export function loadPlugin({ ui }: SurveyConfig): Promise<boolean> {
  loading ??= (async () => {
    try {
      if (!ui) return false;
      await Promise.all([_loadSource(ui.script), _loadSource(ui.style, 'link')]);
      await takeFromModuleLoader();
      return page.ORVIKPluginSurveyUI !== undefined;
    } catch {
      return false;
    }
  })().then((isLoaded) => {
    if (!isLoaded) loading = undefined;
    return isLoaded;
  });
  return loading;
}

/** The UI of a project, which the page creates once; rejects if it can't be loaded. */
export async function getPluginUI(config: SurveyConfig): Promise<SurveyUi> {
  const isLoaded = await loadPlugin(config);
  const { pid = '' } = config;
  const ui = instances.get(pid) ?? page.ORVIKPluginSurveyUI?.();
  if (!isLoaded || !ui) throw false;
  instances.set(pid, ui);
  return ui;
}

/** The UI of a project, if anything has opened it. */
export const findPluginUI = ({ pid = '' }: SurveyConfig): SurveyUi | undefined =>
  instances.get(pid);
