import { createInstance } from 'i18next';
import { describe, expect, it } from 'vitest';
import { en } from '#web/translations/en/index.ts';
import {
  type ActionFormValues,
  type AddressConditionValue,
  type ConditionFormValues,
  completeFormValues,
  convertMailFilterRuleToFormValues,
} from './filterRules/formValues.ts';
import { mergeSizeRangeChangeForForm, normalizeSizeRangeForForm } from './filterRules/sizeRange.ts';
import { formValuesToValidMailFilterRule, keepVerifiedTargets } from './filterRules/toValidRule.ts';
import {
  type ActionItem,
  convertActionFormItemsToRequestActions,
} from './messageRules/actionItems.ts';
import {
  isActionOptionDisabled,
  resolveAutoForwardPolicyMode,
  validateActionItem,
} from './messageRules/actionOptions.ts';
import {
  type ConditionItem,
  convertConditionFormItemToRequestCondition,
  withOperator,
} from './messageRules/conditionItems.ts';
import {
  createFieldConfigs,
  getDisabledOptions,
  validateRuleItem,
} from './messageRules/conditionOptions.ts';
import { convertUserMessageRuleToFormValues } from './messageRules/formValues.ts';
import { createMailRuleDisplayNameFromMail } from './ruleName.ts';

const t = await createInstance().init({
  lng: 'en',
  resources: { en: { translation: en } },
  interpolation: { escapeValue: false },
});
const ann = { email: 'ann@harbour.example', name: 'Ann' };

describe('filter rules', () => {
  const blank = completeFormValues({});
  const on = <Value>(value: Value) => ({ enabled: true, value });
  const test = (value: Partial<AddressConditionValue>) =>
    on({ ...blank.conditions.from.value, ...value });
  const target = (recipient?: typeof ann) => ({
    key: '',
    recipient,
    verified: false,
    canVerifyManually: false,
  });
  const convert = (conditions: Partial<ConditionFormValues>, actions: Partial<ActionFormValues>) =>
    formValuesToValidMailFilterRule({
      name: ' Rule ',
      conditions: { ...blank.conditions, ...conditions },
      actions: { ...blank.actions, ...actions },
    });

  it.each<[string, Partial<ConditionFormValues>, Partial<ActionFormValues>]>([
    ['FROM_ADDRESS_EMPTY', { from: test({}), to: test({}) }, {}],
    ['FROM_ADDRESS_EMPTY', { from: test({ operation: 'include', keywords: ['', ' ; '] }) }, {}],
    ['FROM_ADDRESS_INVALID', { from: test({ mailBoxes: [ann, { email: 'bob', name: '' }] }) }, {}],
    ['FROM_DEPARTMENT_EMPTY', { from: test({ operation: 'include_department' }) }, {}],
    ['TO_ADDRESS_EMPTY', { to: test({ operation: 'exclude' }) }, {}],
    ['TO_DEPARTMENT_UNSUPPORTED', { to: test({ operation: 'include_department' }) }, {}],
    ['SUBJECT_EMPTY', { subject: test({ operation: 'equal' }) }, {}],
    ['SUBJECT_EQUALITY_UNSUPPORTED', { subject: test({ keywords: ['a'] }) }, {}],
    ['MAIL_SIZE_CONDITION_EMPTY', { size: on({}) }, {}],
    ['MAIL_SIZE_CONDITION_INVALID', { size: on({ min: 2048, max: 1024 }) }, {}],
    ['FOLDER_TO_SAVE_EMPTY', {}, { folderToSave: on(' '), tagsToSet: on([]) }],
    ['NORMAL_TAGS_EMPTY', {}, { tagsToSet: on([]), markAsImportant: true }],
    ['AUTO_REPLY_CONTENT_EMPTY', {}, { autoReply: on(' ') }],
    ['AUTO_FORWARD_TARGETS_EMPTY', {}, { autoForward: on([target()]) }],
    ['AUTO_FORWARD_TARGETS_INVALID', {}, { autoForward: on([target({ email: 'x', name: '' })]) }],
    ['NO_ACTION', { size: on({ min: 0 }) }, {}],
  ])('refuses a form with %s', (code, conditions, actions) => {
    expect(convert(conditions, actions).value).toMatchObject({
      code: `SETTINGS_MAIL_FILTER_RULE_${code}`,
    });
  });

  it('finds no keyword in a department condition, and drops blank ones between others', () => {
    const from = { operation: 'include_department', departmentList: [], keyword: '' } as const;
    const rule = { conditions: { from: { ...from, departmentList: [] } } };
    expect(convertMailFilterRuleToFormValues(rule).conditions?.from.value.keywords).toEqual([]);
    const subject = test({ operation: 'include', keywords: ['tide;', ' ', 'gale'] });
    expect(convert({ subject }, { disableOtherRule: true }).value).toMatchObject({
      name: 'Rule',
      conditions: { subject: { keyword: 'tide;gale' } },
    });
  });

  it('leaves out folder, tags and marks of a mail that is deleted', () => {
    const marks = { markAsImportant: true, markAsFollowUp: true, markAsRead: true };
    const actions = { ...marks, tagsToSet: on(['7']) };
    expect(convert({}, actions).value).toMatchObject({ actions: { setTags: ['7', '11', '1'] } });
    expect(
      convert({}, { ...actions, folderToSave: on(''), deletePermanently: true }).value,
    ).toMatchObject({ actions: { setTags: [], markAsRead: false, targetFolderToSave: undefined } });
  });

  it('saves a forward target once, and confirmed only if it was', () => {
    const bob = { email: 'bob@harbour.example', name: '' };
    const autoForward = on([target(ann), target({ ...ann, name: 'Twice' }), target(bob)]);
    const loaded = [{ ...target(ann), verified: true }];
    const saved = convert({}, { autoForward }).applyOnOk(
      (rule) => keepVerifiedTargets(rule, loaded).actions.autoForwardTargets,
    );
    expect(saved.value).toEqual([
      { ...ann, verified: true },
      { ...bob, verified: false },
    ]);
  });

  it('keeps the exact bytes of the bound that was not edited', () => {
    const stored = { min: 1500, max: 9000 };
    const shown = normalizeSizeRangeForForm(stored);
    expect(mergeSizeRangeChangeForForm(stored, shown, { min: shown.min })).toEqual({ min: 1500 });
  });
});

describe('message rules', () => {
  const item = (values: Omit<ConditionItem, 'key'>) => ({ key: crypto.randomUUID(), ...values });
  const keywords = (...words: string[]) => ({ keywords: words, caseSensitive: false });

  it.each<[Omit<ConditionItem, 'key'>, string]>([
    [{}, 'conditionIncomplete'],
    [{ fieldType: 'subject', operator: 'equal' }, 'conditionIncomplete'],
    [{ fieldType: 'subject', operator: 'include', value: keywords('', ' ') }, 'keywordEmpty'],
    [{ fieldType: 'cc', operator: 'nequal' }, 'addressEmpty'],
    [{ fieldType: 'from', operator: 'include_department' }, 'departmentEmpty'],
    [{ fieldType: 'size' }, 'sizeEmpty'],
    [{ fieldType: 'size', value: { min: 2, max: 1 } }, 'sizeInvalid'],
    [{ fieldType: 'date', operator: 'between', value: { start: 1 } }, 'dateEmpty'],
    [{ fieldType: 'date', operator: 'between', value: { start: 2, end: 1 } }, 'dateInvalid'],
    [{ fieldType: 'dailyTime', value: { startTime: '08:00', endTime: '' } }, 'timeEmpty'],
    [{ fieldType: 'withAttachments' }, 'attachmentEmpty'],
  ])('refuses the condition %j', (values, problem) => {
    expect(validateRuleItem(item(values))).toContain(problem);
  });

  it('writes trimmed keywords without blank ones, and no hidden value of another operator', () => {
    const subject = item({
      fieldType: 'subject',
      operator: 'include',
      value: keywords(' a ', ' '),
    });
    expect(convertConditionFormItemToRequestCondition(withOperator(subject, 'exclude'))).toEqual({
      subjectNotContainsWords: ['a'],
      isSubjectNotContainsWordsCaseSensitive: false,
    });
    const range = item({ fieldType: 'date', operator: 'between', value: { start: 1, end: 2 } });
    expect(withOperator(range, 'before').value).toEqual({ end: 2 });
    expect(withOperator({ ...subject, fieldType: 'from' }, 'equal').value).toBeUndefined();
  });

  it('validates and merges forward targets', () => {
    const forward = (...emails: string[]): ActionItem => ({
      type: 'autoForward',
      value: emails.map((email) => ({ key: '', name: '', email })),
    });
    expect(validateActionItem({ action: forward('', ' '), t })).toMatch(/^Enter an address/);
    expect(validateActionItem({ action: forward('', ann.email), t })).toMatch(/not valid/);
    expect(convertActionFormItemsToRequestActions([forward(` ${ann.email}`, ann.email)])).toEqual({
      autoForwardTo: [{ forwardTo: ann.email }],
      checkForwardPermission: true,
    });
  });

  it('does not open a rule that it would save with another meaning', () => {
    const open = (groups: object[]) =>
      convertUserMessageRuleToFormValues({
        id: '',
        displayName: '',
        isEnabled: true,
        flowStage: 'INBOUND',
        actions: {},
        matchExpression: {
          conjunction: 'AND',
          groups: groups.map((group) => ({ conjunction: 'OR', conditions: [], ...group })),
        },
      }).value;
    const conditions = [{ hasAttachments: true, subjectContainsWords: ['a'] }];
    expect(open([])).toMatchObject({ code: 'USER_MESSAGE_RULE_CONDITION_GROUP_MISSING' });
    expect(open([{ conditions }])).toMatchObject({
      code: 'USER_MESSAGE_RULE_CONDITION_UNSUPPORTED',
    });
    expect(open([{ conditions, conjunction: 'AND' }])).toMatchObject({
      conditions: [{ fieldType: 'subject' }, { fieldType: 'withAttachments' }],
    });
  });

  it('disables the options that are taken or contradict each other', () => {
    const first = item({ fieldType: 'subject', operator: 'include' });
    const children = [
      first,
      item({ fieldType: 'subject', operator: 'exclude' }),
      item({ fieldType: 'from', operator: 'equal' }),
      item({ fieldType: 'size' }),
    ];
    const fieldConfigs = createFieldConfigs({ hasDirectory: true });
    const disabledFor = (currentRuleItem: ConditionItem) =>
      getDisabledOptions({ ruleGroup: { children }, currentRuleItem, fieldConfigs });
    expect(disabledFor(item({})).disabledFields).toEqual(['subject', 'size']);
    expect(disabledFor(first)).toEqual({
      disabledFields: ['size'],
      disabledOperators: ['exclude'],
    });

    expect([
      isActionOptionDisabled({ option: 'moveToFolder', selectedTypes: ['permanentDelete'] }),
      isActionOptionDisabled({ option: 'permanentDelete', selectedTypes: ['markAsRead'] }),
      isActionOptionDisabled({ option: 'autoReply', selectedTypes: ['permanentDelete'] }),
    ]).toEqual([true, true, false]);
  });

  it.each([
    [{ disableMailAutoForward: true, isUserSettingReady: false }, 'feature-hidden'],
    [{ isUserSettingReady: false }, 'user-setting-loading'],
    [{ autoForwardEnable: undefined }, 'enterprise-disabled'],
    [{ disableAutoForwardForProductVersion: true }, 'product-version-disabled'],
    [{}, 'enabled'],
  ])('resolves the forwarding policy %j', (policy, mode) => {
    const allowed = { isUserSettingReady: true, autoForwardEnable: true };
    expect(resolveAutoForwardPolicyMode({ ...allowed, ...policy })).toBe(mode);
  });
});

it('proposes a name from the sender, the first recipient and the subject', () => {
  const from = { displayName: 'R&D' };
  const [to, cc] = [[{ displayName: 'Bob' }], [{ displayName: 'Carol' }]];
  expect(createMailRuleDisplayNameFromMail({ from, to, cc, subject: 'Tides' }, t)).toBe(
    'Mail from R&D, to Bob and others, about “Tides”',
  );
  expect(createMailRuleDisplayNameFromMail({ cc }, t)).toBe('Mail to Carol');
  expect(createMailRuleDisplayNameFromMail({ subject: '' }, t)).toBe('');
});
