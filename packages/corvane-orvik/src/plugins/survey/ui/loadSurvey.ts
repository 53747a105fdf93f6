import type { SurveyCore } from '../surveyCore.ts';
import type { FormSchema, SurveyConfig } from '../types.ts';
import { getPluginUI, type UiOptions } from './loadPlugin.ts';

export const currentVersion = '1.0.0';

/** Hands a survey to the UI. */
export async function _load(
  schema: FormSchema | null | undefined,
  options: UiOptions,
  core: SurveyCore,
  surveyConfig: SurveyConfig,
): Promise<unknown> {
  const ui = await getPluginUI(surveyConfig);
  if (schema) {
    return ui.loadUI({ formSchema: structuredClone(schema), options, surveyConfig }, core.utils);
  }
  const { onSurveyMounted } = options;
  if (typeof onSurveyMounted === 'function') onSurveyMounted(false);
  else if (onSurveyMounted) console.error('onSurveyMounted属性类型错误，需要是函数类型');
  return undefined;
}
