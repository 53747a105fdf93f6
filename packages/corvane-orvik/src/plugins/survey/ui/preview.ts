import { PreviewDataKey, updateStorage } from '../storage/surveyStore.ts';
import type { SurveyCore } from '../surveyCore.ts';
import type { SurveyConfig, SurveyId } from '../types.ts';
import { loadPlugin } from './loadPlugin.ts';
import { _load, currentVersion } from './loadSurvey.ts';

/** An author's request to see the draft of a survey. */
export interface PreviewRequest {
  id: SurveyId;
  pid: string;
  /** A part of the URL of the page where it shows. */
  href: string;
  /** When the request ends. */
  date: number;
}

const bannerId = 'orvik-tracker-plugin-sruvey-preview-banner';

let isShown = false;

/** Shows a text above the page, with a link that ends the preview. */
export function createMask(text: string, stop: () => void): void {
  let banner = document.getElementById(bannerId);
  if (!banner) {
    banner = document.createElement('div');
    banner.id = bannerId;
    Object.assign(banner.style, {
      position: 'fixed',
      top: '0',
      left: '0',
      width: '100vw',
      height: '40px',
      lineHeight: '40px',
      fontSize: '14px',
      textAlign: 'center',
      background: '#fff7e0',
      color: '#333',
      zIndex: '300000',
    });
  }
  const link = document.createElement('a');
  link.textContent = '结束预览';
  Object.assign(link.style, { fontSize: '14px', cursor: 'pointer', textDecoration: 'underline' });
  link.onclick = stop;
  banner.replaceChildren(text, link);
  (document.body ?? document.documentElement).append(banner);
}

export async function previewInit(
  { id, pid }: PreviewRequest,
  core: SurveyCore,
  config: SurveyConfig,
): Promise<void> {
  if (isShown) return;
  const stop = async () => {
    await updateStorage(PreviewDataKey, () => []);
    location.reload();
  };
  if (pid !== config.pid) return createMask('目标地址不属于当前项目，预览失效 ', stop);
  const [draft] = await Promise.all([core.getDraftSchema({ id }), loadPlugin(config)]);
  if (!draft) return createMask('未获取到插件配置，请保存后再预览 ', stop);
  isShown = true;
  await _load(draft, { mountContainer: null, loadForce: true, currentVersion }, core, config);
  createMask(`当前处于评分插件（ID：${id}）预览状态 `, stop);
}
