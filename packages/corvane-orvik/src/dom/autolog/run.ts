/*
 * Builds the record of one click or exposure. `run` takes the element's path and sends it through
 * the rule list, once more from a marked ancestor if a rule asks for that. The collected answer is
 * then flattened into plain fields and offered to `formatResult`.
 */
import type { Fields } from '../../core/values.ts';
import { getText } from './elementText.ts';
import { generatePathInfo, generatePathInfoWithDescendant, type PathInfo } from './pathInfo.ts';
import { dropEmpty } from './registry.ts';
import { containerRule, dataAutoLogRule } from './rules.ts';
import type { AutologInstance, LogType, RuleAnswer } from './types.ts';

const version = '1.0.0';

type ChainAnswer = RuleAnswer & { target: Element };

/**
 * Returns undefined for a refused event, or the element to restart from. Otherwise the answers of
 * the matching rules are merged, later ones over earlier ones, until a rule doesn't continue.
 */
function runRules(
  { config, ruleList }: AutologInstance,
  source: Element,
  info: PathInfo,
  request: { logType: LogType; isByManual: boolean },
): ChainAnswer | { restartFrom: Element } | undefined {
  const answer: ChainAnswer = { target: source, xpath: info.xpath };
  for (const { match, action } of ruleList) {
    const context = { source, config, info, ...request };
    const target = match(context);
    if (!target) continue;
    const { __continue, __break, __restart, ...fields } = action({ ...context, target });
    if (__break) return undefined;
    if (__restart) return { restartFrom: target };
    // Compares the actions because `rebuildRuleList` copies the rule objects but keeps their
    // functions.
    const isOfMark = action === dataAutoLogRule.action || action === containerRule.action;
    // Texts of other rules come from what the element shows.
    if (config.click === 'auto' && !isOfMark) Object.assign(answer, { feature: fields.feature });
    else Object.assign(answer, dropEmpty(fields));
    if (!__continue) break;
  }
  // Only a missing text is looked up: an image with an empty `alt` has answered '' and keeps it.
  if (answer.text === undefined && config.click !== 'auto') answer.text = getText(source);
  return answer;
}

/** The record of a click on an element, or of its exposure; undefined when it isn't to be logged. */
export function run(
  instance: AutologInstance,
  element: Element,
  logType: LogType,
  isByManual = false,
): Fields | undefined {
  const { click, autologProps } = instance.config;
  // An empty attribute matches here too, but the mark rule still refuses it under 'auto'.
  const isMarked = () => element.closest(autologProps.map((name) => `[${name}]`).join());
  // Most clicks; the rules would come to the same.
  if (click === 'auto' && logType === 'CLK' && !isByManual && !isMarked()) return undefined;
  let info = generatePathInfo(element);
  let answer = runRules(instance, element, info, { logType, isByManual });
  if (answer && 'restartFrom' in answer) {
    const marked = answer.restartFrom;
    info = generatePathInfoWithDescendant(marked, info);
    answer = runRules(instance, marked, info, { logType, isByManual });
  }
  // Only one restart is followed; an answer without a feature isn't logged.
  if (!answer || 'restartFrom' in answer || !answer.feature) return undefined;
  const { target, extra = {}, ...fields } = answer;
  // Extras go first, so a mark's extra named `xpath` or `logtype` can't replace the record's own
  // value.
  const record = {
    ...dropEmpty(extra),
    ...dropEmpty(fields),
    className: target.getAttribute('class') ?? '',
    selector: '',
    logtype: logType,
    plugin_version: version,
  };
  // Null or undefined from `formatResult` doesn't drop the event; the unformatted record is used.
  return instance.config.formatResult?.(record) ?? record;
}
