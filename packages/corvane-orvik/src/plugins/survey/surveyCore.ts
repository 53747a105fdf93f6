import type { Core } from '../../core/Core.ts';
import { isFields } from '../../core/values.ts';
import {
  addShowsFrequency,
  addUnOpenSurvey,
  getShowings,
  getUnOpenSurvey,
  setShowOrOpen,
  setSubmitCycle,
} from './restRecords.ts';
import {
  type BehaviorRecord,
  countVisit,
  isBehaviorSeen,
  listBehaviorRules,
} from './rules/behavior.ts';
import { setLogicRules, setRequireLogicRules } from './rules/questionRules.ts';
import { checkoutFrequency, checkTriggerWay } from './rules/triggerRules.ts';
import {
  clearStorage,
  connectStorageFrame,
  getStorage,
  openDisabled,
  setStorage,
  transferStorage,
  updateStorage,
  XdomainStorageKeys,
} from './storage/surveyStore.ts';
import { fetchDraft, fetchSurveys } from './surveyConfiguration.ts';
import {
  type FormSchema,
  type FrequencySettings,
  STATUS,
  type Survey,
  type SurveyConfig,
  type SurveyId,
} from './types.ts';

const retryMs = 60_000;
const refusedDays = 30;

export interface SchemaRequest {
  id?: SurveyId;
  /** The page opens it without having been asked to, so its trigger rules count. */
  autoTrigger?: boolean;
  /** The page opens it over its content, so a survey at rest stays closed. */
  scriptTriggered?: boolean;
}

export interface FrequencyEvent {
  id: SurveyId;
  /** "nextMonth": the user doesn't want to see it for a month. */
  type?: string;
  nextMonthShow?: boolean;
}

/** How far the user has come with what surveys still wait for. */
export async function getBehaviorFrequency(): Promise<BehaviorRecord[]> {
  const records = await getStorage(XdomainStorageKeys.SurveyBehaviorInfo);
  return records.filter(
    (record) => isFields(record) && record.canShow !== true,
  ) as unknown as BehaviorRecord[];
}

export type SurveyCore = ReturnType<typeof getORVIKPluginSurveyCore>;

/** Decides which surveys may appear, and remembers what users did with them. */
export function getORVIKPluginSurveyCore(tracker: Core, config: SurveyConfig) {
  /** The tracker's entry can change while the page is open. */
  function getSettings(): SurveyConfig {
    const ofTracker = tracker.getConfig('plugin_survey');
    const settings: SurveyConfig = { ...config, ...(isFields(ofTracker) && ofTracker) };
    const pid = settings.pid ?? tracker.getConfig('pid');
    return pid ? { ...settings, pid: String(pid) } : settings;
  }
  const getPid = () => getSettings().pid;
  let surveys: Survey[] = [];
  let frequency: FrequencySettings = {};
  let fetching: Promise<void> | undefined;
  let fetchedAt = Number.NEGATIVE_INFINITY;
  if (config.frameUrl) connectStorageFrame(config.frameUrl);

  /** A list that is empty, or didn't arrive, is fetched again after a while. */
  function loadSurveys(): Promise<void> {
    const settings = getSettings();
    const isDue = surveys.length === 0 && Date.now() - fetchedAt >= retryMs;
    if (fetching || !(isDue || settings.pidChanged)) return fetching ?? Promise.resolve();
    fetching = fetchSurveys(settings).then((fetched) => {
      fetching = undefined;
      fetchedAt = Date.now();
      if (fetched) ({ surveys, frequency } = fetched);
    });
    return fetching;
  }

  const toSchema = ({ id, formSchema }: Survey): FormSchema => ({ ...formSchema, id });

  async function getSchema({
    id,
    autoTrigger = false,
    scriptTriggered = false,
  }: SchemaRequest = {}): Promise<FormSchema | undefined> {
    await loadSurveys();
    const isAutomatic = id === undefined;
    const candidates = surveys.filter((survey) => {
      if (survey.status === STATUS.CLOSE || !(isAutomatic || survey.id === id)) return false;
      const { triggerSetting = {} } = survey.formSchema ?? {};
      const isAdmitted = () => checkTriggerWay(triggerSetting, triggerSetting.triggerBehavior);
      return !(isAutomatic || autoTrigger) || isAdmitted();
    });
    if (candidates.length === 0 || !(isAutomatic || autoTrigger || scriptTriggered)) {
      return candidates[0] && toSchema(candidates[0]);
    }
    const [resting, showings, pending] = await Promise.all([
      getUnOpenSurvey(),
      getShowings(),
      getBehaviorFrequency(),
    ]);
    const chosen = candidates.find(
      (survey) =>
        !resting.includes(survey.id) &&
        !checkoutFrequency(frequency, survey.id, showings) &&
        (!isAutomatic || isBehaviorSeen(survey, pending)),
    );
    return chosen && toSchema(chosen);
  }

  async function getSchemaList(): Promise<Survey[]> {
    if (surveys.length > 0 && !getSettings().pidChanged) clearStorage(surveys, getPid());
    else await getSchema();
    return surveys;
  }

  async function getDraftSchema({ id }: { id?: SurveyId }): Promise<FormSchema | null | undefined> {
    if (id === undefined) return null;
    if (!getPid()) {
      console.error('[ORVIK] plugin-survey', 'config pid not found');
      return undefined;
    }
    return fetchDraft(getSettings(), id);
  }

  /** Counts this visit for the surveys that wait for certain behaviour. */
  async function setBehaviorFrequency(): Promise<boolean> {
    try {
      const rules = listBehaviorRules(await getSchemaList());
      if (rules.length > 0) {
        await updateStorage(XdomainStorageKeys.SurveyBehaviorInfo, (list) =>
          countVisit(list, rules, getPid()),
        );
      }
      return true;
    } catch {
      return false;
    }
  }

  /** Remembers what happened to an open survey. */
  function setFrequency({ id, type = 'nextMonth', nextMonthShow = false }: FrequencyEvent): void {
    const survey = surveys.find((one) => one.id === id);
    if (!survey) return;
    const pid = getPid();
    const { triggerSetting = {} } = survey.formSchema ?? {};
    if (type === 'nextMonth' || nextMonthShow) void addUnOpenSurvey(id, refusedDays, pid);
    else if (type === 'submit') void setSubmitCycle(id, triggerSetting, pid);
    else if (type === 'open') {
      void addShowsFrequency(id, pid);
      const { showTimes, showCycle } = triggerSetting;
      if (showTimes !== undefined && showCycle !== undefined) {
        void setShowOrOpen({ id, showTimes, showCycle, pid });
      }
    }
  }

  return {
    getSchema,
    getSchemaList,
    getDraftSchema,
    setFrequency,
    setLogicRules,
    setRequireLogicRules,
    setBehaviorFrequency,
    transferStorage,
    getStorage,
    setStorage,
    /** For the survey UI. */
    utils: {
      /** Rejects where no survey may open by itself. */
      async init(): Promise<void> {
        if (await openDisabled()) throw new Error('Surveys can’t be remembered here.');
        await transferStorage();
        await setBehaviorFrequency();
      },
      getStorage,
      setStorage,
      setFrequency,
      setLogicRules,
      setRequireLogicRules,
      getDraftSchema,
      /** Reports the answers. */
      submit: (id: SurveyId, answers: Record<string, unknown>): void =>
        tracker.log('survey', { survey_id: id, answers }),
    },
  };
}
