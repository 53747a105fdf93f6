/*
 * Defines the rows of the condition editor and converts them from and to a rule's condition
 * records. A row's field and operator together determine the kind of its value, and
 * `getUserMessageRuleConditionValueKind` is the one place that decides it. Reading a value,
 * changing the operator and building the request all go through that kind. Loading may split one
 * record into several rows, while saving turns each row into a record of its own.
 */
import { addressFields, type RuleAddressField } from 'corvane-interface';
import type { RuleDepartment, UserMessageRuleCondition } from 'corvane-request-routes';
import { uniqueByEmail } from 'corvane-spec';
import {
  type KeywordsValue,
  type RecipientsValue,
  type SizeRange,
  withoutBlanks,
} from '../ruleValues.ts';

export type ConditionField =
  RuleAddressField | 'subject' | 'size' | 'date' | 'dailyTime' | 'withAttachments';

export type ConditionOperator =
  | 'equal'
  | 'nequal'
  | 'include'
  | 'exclude'
  | 'include_department'
  | 'before'
  | 'after'
  | 'between';

export type DateRange = NonNullable<UserMessageRuleCondition['withinDateRange']>;

export type DailyTimeWindow = NonNullable<UserMessageRuleCondition['withinDailyTimeWindow']>;

interface ValueByKind {
  recipients: RecipientsValue;
  keywords: KeywordsValue;
  departments: RuleDepartment[];
  size: SizeRange;
  date: DateRange;
  dailyTime: DailyTimeWindow;
  attachment: boolean | undefined;
}

export type ValueKind = keyof ValueByKind;

export type ConditionValue = ValueByKind[ValueKind];

export interface ConditionItem {
  key: string;
  fieldType?: ConditionField;
  operator?: ConditionOperator;
  /** Of the kind that the field and the operator call for. */
  value?: ConditionValue;
}

export const createEmptyConditionItem = (): ConditionItem => ({ key: crypto.randomUUID() });

const isAddressField = (field: string | undefined): field is RuleAddressField =>
  field !== undefined && field in addressFields;

/**
 * Size, daily time and attachments are settled by the field alone; other fields need an operator
 * too. 'from' with 'equal' gives 'recipients', while 'subject' with 'equal' gives undefined
 * because that pair isn't supported.
 */
export function getUserMessageRuleConditionValueKind(
  fieldType: ConditionField | undefined,
  operator: ConditionOperator | undefined,
): ValueKind | undefined {
  if (fieldType === 'size' || fieldType === 'dailyTime') return fieldType;
  if (fieldType === 'withAttachments') return 'attachment';
  switch (operator) {
    case 'equal':
    case 'nequal':
      return isAddressField(fieldType) ? 'recipients' : undefined;
    case 'include':
    case 'exclude':
      return isAddressField(fieldType) || fieldType === 'subject' ? 'keywords' : undefined;
    case 'include_department':
      return fieldType === 'from' ? 'departments' : undefined;
    default:
      return operator && fieldType === 'date' ? 'date' : undefined;
  }
}

/**
 * These objects are shared by all rows without a value, so whoever reads one must copy it rather
 * than change it.
 */
const emptyValues: ValueByKind = {
  recipients: { recipients: [], mainAccountSensitive: false },
  keywords: { keywords: [], caseSensitive: false },
  departments: [],
  size: {},
  date: {},
  dailyTime: { startTime: '', endTime: '' },
  attachment: undefined,
};

/**
 * A union that ties each kind to its own value type, so a switch on `kind` narrows `value` as
 * well.
 */
type TypedValue = { [Kind in ValueKind]: { kind: Kind; value: ValueByKind[Kind] } }[ValueKind];

/** An item's value with its kind; the kind's empty value until the user has entered one. */
export function readValue(item: Omit<ConditionItem, 'key'>): TypedValue | { kind?: undefined } {
  const kind = getUserMessageRuleConditionValueKind(item.fieldType, item.operator);
  // `withOperator` and the field select drop a value whenever its kind changes.
  return kind ? ({ kind, value: item.value ?? emptyValues[kind] } as TypedValue) : {};
}

/** Keeps as much of the value as the new operator can use. */
export function withOperator(item: ConditionItem, operator: ConditionOperator): ConditionItem {
  const current = readValue(item);
  // Before, after and between share the kind 'date', so the limits are cut here instead. Going
  // from 'between' with both ends to 'before' keeps just `end`, and going back to 'between'
  // doesn't restore `start`.
  if (current.kind === 'date') {
    const { start, end } = current.value;
    const value = {
      start: operator === 'before' ? undefined : start,
      end: operator === 'after' ? undefined : end,
    };
    return { ...item, operator, value };
  }
  // From 'equal' to 'nequal' the recipients stay; from 'equal' to 'include' the kind becomes
  // 'keywords' and the value is dropped.
  const keepsKind = current.kind === getUserMessageRuleConditionValueKind(item.fieldType, operator);
  return { ...item, operator, value: keepsKind ? item.value : undefined };
}

/**
 * Has the same role names as the entries of `addressFields`, so `keywordKeysOf` can return either
 * and the callers needn't tell them apart.
 */
const subjectKeys = {
  include: 'subjectContainsWords',
  includeCase: 'isSubjectContainsWordsCaseSensitive',
  exclude: 'subjectNotContainsWords',
  excludeCase: 'isSubjectNotContainsWordsCaseSensitive',
} as const;

const keywordKeysOf = (field: ConditionField | undefined) =>
  isAddressField(field) ? addressFields[field] : subjectKeys;

const trimAll = (texts: readonly string[]) => withoutBlanks(texts).map((text) => text.trim());

/** Expects an item that has passed `validateRuleItem`. */
export function convertConditionFormItemToRequestCondition(
  item: ConditionItem,
): UserMessageRuleCondition {
  const { fieldType, operator } = item;
  const typed = readValue(item);
  switch (typed.kind) {
    case 'departments':
      return { senderDepartmentIds: trimAll(typed.value.map(({ id }) => id)) };
    case 'recipients': {
      // The kind 'recipients' is given to address fields only, so the fallback to 'from' just
      // satisfies the type.
      const keys = addressFields[isAddressField(fieldType) ? fieldType : 'from'];
      const emails = uniqueByEmail(typed.value.recipients).map(({ email }) => email);
      return {
        [operator === 'equal' ? keys.equal : keys.nequal]: trimAll(emails),
        [keys.account]: typed.value.mainAccountSensitive,
      };
    }
    case 'keywords': {
      const keys = keywordKeysOf(fieldType);
      const role = operator === 'include' ? 'include' : 'exclude';
      return {
        [keys[role]]: trimAll(typed.value.keywords),
        [keys[`${role}Case`]]: typed.value.caseSensitive,
      };
    }
    case 'date':
      return { withinDateRange: typed.value };
    case 'dailyTime': {
      const { startTime, endTime, utcOffsetMinutes } = typed.value;
      // The offset is left out altogether when it isn't known, rather than sent as an undefined
      // key.
      const offset = utcOffsetMinutes === undefined ? {} : { utcOffsetMinutes };
      return { withinDailyTimeWindow: { startTime, endTime, ...offset } };
    }
    case 'size':
      return { withinSizeRangeMinimum: typed.value.min, withinSizeRangeMaximum: typed.value.max };
    default:
      // An attachment choice that was never made is sent as false.
      return { hasAttachments: item.value === true };
  }
}

export const addressFieldNames = ['from', 'to', 'cc', 'toOrCc', 'bcc'] as const;

function getDateOperator({ start, end }: DateRange): ConditionOperator {
  // A range without either end also counts as 'before'.
  if (start === undefined) return 'before';
  return end === undefined ? 'after' : 'between';
}

/** One item for each test in a record. This editor writes one test per record. */
export function convertConditionToFormItems(
  condition: UserMessageRuleCondition,
  departmentNames: ReadonlyMap<string, string>,
): ConditionItem[] {
  const items: ConditionItem[] = [];
  const add = (fieldType: ConditionField, value: ConditionValue, operator?: ConditionOperator) =>
    items.push({ ...createEmptyConditionItem(), fieldType, operator, value });

  // Equal and nequal tests of one field share a single account flag in the record, so both rows
  // get the same `mainAccountSensitive`.
  for (const field of addressFieldNames) {
    const keys = addressFields[field];
    for (const operator of ['equal', 'nequal'] as const) {
      const recipients = condition[keys[operator]]?.map((email) => ({ email, name: '' }));
      const mainAccountSensitive = condition[keys.account] ?? false;
      // The check is for presence, not length: an empty list in the record still gives a row.
      if (recipients) add(field, { recipients, mainAccountSensitive }, operator);
    }
  }
  for (const field of [...addressFieldNames, 'subject'] as const) {
    const keys = keywordKeysOf(field);
    for (const operator of ['include', 'exclude'] as const) {
      const keywords = condition[keys[operator]];
      // Unlike the account flag above, case sensitivity is stored separately for include and
      // exclude.
      const caseSensitive = condition[keys[`${operator}Case`]] ?? false;
      if (keywords) add(field, { keywords: withoutBlanks(keywords), caseSensitive }, operator);
    }
  }

  const { withinSizeRangeMinimum: min, withinSizeRangeMaximum: max } = condition;
  const { withinDateRange: range, withinDailyTimeWindow: hours, hasAttachments } = condition;
  // A department that isn't in the map keeps its id and gets an empty name, so saving the rule
  // again doesn't lose it.
  const departments = condition.senderDepartmentIds?.map((id) => ({
    id,
    name: departmentNames.get(id) ?? '',
  }));
  if (departments) add('from', departments, 'include_department');
  // Compared with undefined because 0 is a limit too: a minimum of 0 alone still gives a size row.
  if (min !== undefined || max !== undefined) add('size', { min, max });
  if (range) add('date', range, getDateOperator(range));
  if (hours) add('dailyTime', hours);
  // False is a test of its own, for mail without attachments, so only an absent value is skipped.
  if (hasAttachments !== undefined) add('withAttachments', hasAttachments);
  return items;
}
