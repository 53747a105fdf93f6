import type { Fields } from '../../core/values.ts';

export type SurveyId = string | number;

export const TRIGGER_WAY = {
  /** On every page. */
  ALL: '0',
  /** On pages whose URL matches. */
  SPECIFIC: '1',
  /** When the page opens it, or after certain behaviour. */
  CUSTOMIZED: '2',
} as const;

export const STATUS = { OPEN: 'open', CLOSE: 'closed' } as const;

export interface UrlRuleGroup {
  type: 'include' | 'except';
  children: { value?: string }[];
}

export interface BehaviorItem {
  range: 'all' | 'special';
  /** The URL pattern of the range "special". */
  rangeDetail?: string;
  /** Counts the days with a visit, or the visits. */
  action: string;
  num: number;
  operator: string;
}

export interface TriggerSetting {
  triggerWay?: string;
  triggerContent?: string;
  triggerContentList?: UrlRuleGroup[];
  triggerBehavior?: { type: string; data?: BehaviorItem[][] };
  /** "1" and "2" let a submitted survey rest. */
  visibleTiming?: string;
  /** That rest in days; "-1" is for ever. */
  submitVisibleCycle?: string;
  /** After this many showings the survey rests for `showCycle` days. */
  showTimes?: string | number;
  showCycle?: string | number;
}

/** What the survey UI renders. Only its trigger rules matter here. */
export type FormSchema = Fields & { id?: SurveyId; triggerSetting?: TriggerSetting };

export interface Survey {
  id: SurveyId;
  status?: string;
  formSchema?: FormSchema;
}

/** Surveys that share a number of showings. */
export interface FrequencyGroup {
  ids: SurveyId[];
  days: number;
  showNum: number;
}

export interface FrequencySettings {
  frequencyList?: FrequencyGroup[];
}

/** A file of the configuration store, with the digest of its content. */
export interface OutsideFile {
  src: string;
  integrity: string;
}

export interface SurveyConfig {
  /** The project whose surveys are shown. */
  pid?: string;
  /** Surveys open only when the page requests it. */
  notAutoSend?: boolean;
  /** Where the project's surveys are read from. */
  configUrl?: string;
  /** The script and the style sheet that render surveys. */
  ui?: { script: OutsideFile; style: OutsideFile };
  /** A page that shares what is remembered about surveys with other pages. */
  frameUrl?: string;
  /** The surveys have to be fetched again. */
  pidChanged?: boolean;
}
