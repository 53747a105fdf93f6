import type { Fields } from '../../core/values.ts';
import type { PathInfo } from './pathInfo.ts';

export type LogType = 'CLK' | 'EXP';

/** What an element's attribute says about how to report it. */
export interface Mark {
  feature?: string;
  text?: string;
  xpath?: string;
  clk?: string;
  extra?: Fields;
}

export interface AutologConfig {
  /**
   * "auto" counts clicks on marked elements only, and takes no text but the mark's: what else an
   * element shows may be a mail. "manual" counts those whose mark says so, "all" every click.
   */
  click: 'all' | 'auto' | 'manual';
  exposure: 'all' | 'auto' | 'manual';
  autoLoad: boolean;
  /** Attributes that mark an element; the first one that is set counts. */
  autologProps: readonly string[];
  /** Attributes that name an area. */
  containerProps: readonly string[];
  autologPropsHandler: (value: string, attribute: string) => Mark;
  formatResult?: (record: Fields) => Fields;
}

export interface RuleContext {
  /** Where the chain of rules started. */
  source: Element;
  /** The element that the rule matched, which may be an ancestor. */
  target: Element;
  config: AutologConfig;
  info: PathInfo;
  logType: LogType;
  /** The application itself requested the record. */
  isByManual: boolean;
}

export interface RuleAnswer {
  feature?: string;
  text?: string;
  xpath?: string;
  container?: string;
  placeholder?: string;
  extra?: Fields;
  /** Later rules may add to the answer. */
  __continue?: boolean;
  /** The click is not to be logged. */
  __break?: boolean;
  /** The chain starts again from the matched element. */
  __restart?: boolean;
}

export interface Rule {
  /** The element on the path that the rule applies to; the rule is skipped without one. */
  match: (context: Omit<RuleContext, 'target'>) => Element | undefined;
  action: (context: RuleContext) => RuleAnswer;
}

export interface RulePlugin {
  name: string;
  prioritizedRules?: readonly Rule[];
  rules?: readonly Rule[];
}

export interface AutologInstance {
  config: AutologConfig;
  registry: (RulePlugin & { config: Fields })[];
  ruleList: (Rule & { plugin: RulePlugin })[];
}
