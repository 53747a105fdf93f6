/*
 * Describes the two rule formats that clients may save: filterRule with string flags and named
 * operations, and messageRule with booleans and nested condition groups. Small building blocks for
 * names, word lists, sizes and options are shared between them. The keys of the address conditions
 * are generated from addressFields instead of being written out. Conditions and actions are strict
 * in both formats, so an unknown key is refused.
 */
import { addressFields, RuleFlowStage } from 'corvane-interface';
import { z } from 'zod';
import { numericFlag } from './writeHandler.ts';

/**
 * Trimming comes before the length check, so a name made only of spaces is refused.
 */
const name = z.string().trim().min(1).max(200);
const texts = z.array(z.string().min(1));
const bytes = z.number().min(0).optional();
const option = z.boolean().optional();

/**
 * The operation appears both on the test and inside its data, and both are checked against the
 * same list, which differs by field: subject allows only include and exclude.
 */
const filterTest = (...operations: [string, ...string[]]) =>
  z
    .object({
      operation: z.enum(operations),
      data: z.object({
        operation: z.enum(operations),
        keyword: z.string(),
        caseSensitive: numericFlag.optional(),
        setMainAccount: numericFlag.optional(),
        recipients: z
          .array(z.object({ email: z.string(), displayName: z.string().default('') }))
          .optional(),
        departmentList: z.array(z.object({ id: z.string(), name: z.string() })).optional(),
      }),
    })
    .optional();

/**
 * The strict parts matter: silently dropping an unknown condition would store a rule that matches
 * more mail than the user asked for.
 */
export const filterRule = z.object({
  filterId: z.string().optional(),
  filterName: name,
  enabled: numericFlag,
  conditions: z.strictObject({
    from: filterTest('equal', 'nequal', 'include', 'exclude', 'include_department'),
    to: filterTest('equal', 'nequal', 'include', 'exclude'),
    subject: filterTest('include', 'exclude'),
    size: z.object({ min: bytes, max: bytes }).optional(),
    attachment: z.enum(['withattachment', 'withoutattachment']).optional(),
  }),
  actions: z.strictObject({
    reply: z.string().optional(),
    forward: z
      .array(z.object({ email: z.email(), name: z.string().default(''), verified: numericFlag }))
      .optional(),
    disableOtherRule: numericFlag,
    rule: z.enum(['drop', 'general']),
    saveToFolder: z.string().optional(),
    setFlag: numericFlag.optional(),
    tag: texts.optional(),
  }),
});

/**
 * Stricter than texts: when the key is present, the list needs at least one entry.
 */
const words = texts.min(1).optional();
/**
 * Two-digit 24-hour time: '09:30' and '23:59' pass, '9:30' and '24:00' do not.
 */
const timeOfDay = z.string().regex(/^([01]\d|2[0-3]):[0-5]\d$/);
const conjunction = z.enum(['AND', 'OR']);

/**
 * Yields seven key and schema pairs per address field: four take word lists, three take booleans.
 */
const addressTests = Object.values(addressFields).flatMap((keys) => [
  ...[keys.equal, keys.nequal, keys.include, keys.exclude].map((key) => [key, words]),
  ...[keys.account, keys.includeCase, keys.excludeCase].map((key) => [key, option]),
]);

/**
 * The cast hides the generated address keys from the inferred type. They are still validated at
 * run time, but the compiler won't know them on a parsed condition.
 */
const condition = z.strictObject({
  ...(Object.fromEntries(addressTests) as object),
  senderDepartmentIds: words,
  withinDateRange: z
    .strictObject({ start: z.number().optional(), end: z.number().optional() })
    .optional(),
  withinDailyTimeWindow: z
    .object({ startTime: timeOfDay, endTime: timeOfDay, utcOffsetMinutes: z.number().optional() })
    .optional(),
  subjectContainsWords: words,
  isSubjectContainsWordsCaseSensitive: option,
  subjectNotContainsWords: words,
  isSubjectNotContainsWordsCaseSensitive: option,
  withinSizeRangeMinimum: bytes,
  withinSizeRangeMaximum: bytes,
  hasAttachments: option,
});

/**
 * ALWAYS stands alone, while AND and OR need at least one group holding at least one condition. A
 * rule meant to match everything must therefore say so.
 */
export const messageRule = z.object({
  id: z.string().optional(),
  displayName: name,
  isEnabled: z.boolean(),
  flowStage: z.enum(RuleFlowStage),
  matchExpression: z.union([
    z.object({ conjunction: z.literal('ALWAYS') }),
    z.object({
      conjunction,
      groups: z.array(z.object({ conjunction, conditions: z.array(condition).min(1) })).min(1),
    }),
  ]),
  actions: z.strictObject({
    moveToFolder: z.string().optional(),
    assignTags: texts.optional(),
    permanentDelete: option,
    markAsRead: option,
    markAsFollowUp: option,
    markAsImportance: option,
    autoForwardTo: z.array(z.object({ forwardTo: z.email() })).optional(),
    checkForwardPermission: option,
    autoReply: z.string().optional(),
    stopProcessingRules: option,
  }),
});
