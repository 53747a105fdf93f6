/*
 * Checks the rules that decide whether a survey may open and which of its questions appear or are
 * required. Each test feeds plain data to the rule functions and compares their results. The
 * page's URL and the clock are replaced before each test and restored afterwards, so tests can
 * move to another page or day without affecting each other.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import {
  type BehaviorRecord,
  countVisit,
  isBehaviorSeen,
  listBehaviorRules,
} from './rules/behavior.ts';
import { checkMatchHref } from './rules/matchUrl.ts';
import { type Question, setLogicRules, setRequireLogicRules } from './rules/questionRules.ts';
import { checkoutFrequency, checkTriggerWay, ONE_DAY } from './rules/triggerRules.ts';
import { filterSurveyList } from './storage/filterSurveyList.ts';
import type { BehaviorItem, Survey, UrlRuleGroup } from './types.ts';

/**
 * An object with just `href` is enough here, as the URL matching reads nothing else of `location`.
 */
const visit = (href: string) => vi.stubGlobal('location', { href });

beforeEach(() => {
  // The clock stands still until a test advances it, so differences in days come out exact.
  vi.useFakeTimers({ now: 100 * ONE_DAY });
  visit('https://a.example/mail/inbox');
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

// `*` stands for any text, while a dot is literal, which is why `a.example` doesn't match
// `abexample`. The look-ahead parts pass through unescaped, so the third pattern matches until
// `draft` follows `/mail/`. A pattern that is no valid expression can still match as a prefix of
// the URL; `(` does neither and gives false instead of throwing.
it.each([
  ['*/mail/*', 'https://a.example/mail/inbox', true],
  ['a.example', 'https://abexample/', false],
  ['/mail/((?!draft).)*$', 'https://a.example/mail/inbox', true],
  ['/mail/((?!draft).)*$', 'https://a.example/mail/draft/1', false],
  // Not a valid expression, but the page's URL begins with it.
  ['https://a.example/(', 'https://a.example/(1', true],
  ['(', 'https://a.example/', false],
])('matches the pattern %s with %s: %s', (pattern, href, expected) => {
  visit(href);
  expect(checkMatchHref(pattern)).toBe(expected);
});

const group = (type: UrlRuleGroup['type'], ...values: (string | undefined)[]): UrlRuleGroup => ({
  type,
  children: values.map((value) => (value === undefined ? {} : { value })),
});

// One matching child of `include` is enough, and one of `except` vetoes. A missing `include` group
// lets every page through, and a child without a value matches any page.
it.each([
  [[group('include', '/people', '/mail')], true],
  [[group('include', '/people')], false],
  [[group('include', undefined)], true],
  [[group('include', '/mail'), group('except', 'inbox')], false],
  [[group('except', '/people')], true],
])('applies the URL rules %j: %s', (groups, expected) => {
  // Groups replace the plain pattern: `nowhere` isn't in the URL, yet the first and the third case
  // give true.
  expect(checkMatchHref('nowhere', groups)).toBe(expected);
  const setting = { triggerWay: '1', triggerContentList: groups };
  expect(checkTriggerWay({ ...setting, triggerContent: 'x' })).toBe(expected);
  // The groups count only beside a `triggerContent`; without one the survey must not open.
  expect(checkTriggerWay(setting)).toBe(false);
});

const item = (fields: Partial<BehaviorItem> = {}): BehaviorItem => ({
  range: 'all',
  action: 'timecount',
  num: 2,
  operator: '>=',
  ...fields,
});

it('opens surveys of the page itself only after the behaviour that they wait for', () => {
  expect(checkTriggerWay({ triggerWay: '2' })).toBe(false);
  expect(checkTriggerWay({ triggerWay: '2' }, { type: '1', data: [[item()]] })).toBe(true);
  const elsewhere = item({ range: 'special', rangeDetail: '/people' });
  expect(checkTriggerWay({ triggerWay: '2' }, { type: '1', data: [[elsewhere]] })).toBe(false);

  // Waits for visits on two different days, since `num` stays 2.
  const daily = item({ action: 'daycount' });
  const triggerSetting = {
    triggerWay: '2',
    triggerBehavior: { type: '1', data: [[item({ num: 3 }), daily], [elsewhere]] },
  };
  const survey: Survey = { id: 's', formSchema: { triggerSetting } };
  const rules = listBehaviorRules([survey, { ...survey, id: 'closed', status: 'closed' }]);
  // Two of six candidates remain: the item for `/people` doesn't apply on this page, and the
  // closed survey adds none.
  expect(rules).toHaveLength(2);
  let records: unknown[] = [];
  const isReady = () => {
    // `isBehaviorSeen` expects just the records that are still short of their goal, so finished
    // ones are taken out first.
    const waiting = (records as BehaviorRecord[]).filter(({ canShow }) => !canShow);
    // An item without a waiting record counts as seen. The group for `/people` is therefore left
    // out here, as it would make the result true from the start.
    return isBehaviorSeen(
      {
        ...survey,
        formSchema: {
          triggerSetting: {
            ...triggerSetting,
            triggerBehavior: { type: '1', data: [[item({ num: 3 }), daily]] },
          },
        },
      },
      waiting,
    );
  };
  // Three visits on one day bring `timecount` to 3 of 3, but `daycount` only to 1 of 2. The visit
  // on the next day raises `daycount` to 2 and completes the group.
  for (const _visit of [1, 2, 3]) records = countVisit(records, rules, 'p');
  expect(isReady()).toBe(false);
  vi.advanceTimersByTime(ONE_DAY);
  records = countVisit(records, rules, 'p');
  expect(isReady()).toBe(true);
});

it('lets a group of surveys share its showings', () => {
  const settings = { frequencyList: [{ ids: ['a', 'b'], days: 7, showNum: 1 }] };
  const shown = (daysAgo: number) => [{ id: 'a', cycleDate: Date.now() - daysAgo * ONE_DAY }];
  const isForbidden = (id: string, daysAgo: number) =>
    checkoutFrequency(settings, id, shown(daysAgo));
  // A showing of `a` two days ago uses up the one showing in seven days for `b`, but doesn't hold
  // back `a` itself. After eight days it no longer counts, and `c` is in no group.
  expect([isForbidden('a', 2), isForbidden('b', 2)]).toEqual([false, true]);
  expect([isForbidden('a', 8), isForbidden('b', 8), isForbidden('c', 2)]).toEqual([
    false,
    false,
    false,
  ]);
});

const rating = (score?: number): Question => ({ id: 1, name: 'rating', score });
const tags = (...indexes: number[]): Question => ({
  id: 1,
  name: 'tags',
  score: indexes.map((index) => ({ index })),
});

// For ratings, `includes` compares strictly, so the text `3` isn't the number 3, whereas `equal`
// treats them as the same. A score of 0 counts as no answer. Tags are compared by index in any
// order, but `equal` needs the same number of them. Questions of other kinds, such as `text`,
// never satisfy a rule.
it.each<[Question, string, unknown[] | undefined, boolean]>([
  [rating(3), 'includes', [2, 3], true],
  [rating(3), 'includes', ['3'], false],
  [rating(3), 'includes', undefined, false],
  [rating(3), 'equal', ['3'], true],
  [rating(), 'equal', undefined, false],
  [rating(0), 'notNull', undefined, false],
  [rating(1), 'notNull', undefined, true],
  [tags(0, 2), 'includes', [2], true],
  [tags(0, 2), 'equal', [2, 0], true],
  [tags(0, 2), 'equal', [2], false],
  [tags(), 'notNull', undefined, false],
  [{ id: 1, name: 'text', score: 'x' }, 'notNull', undefined, false],
])('lets a question depend on %j %s %j: %s', (answered, associateType, options, expected) => {
  // The text `1` still finds the question whose id is the number 1.
  const rule = { relyId: '1', associateType, ...(options && { options }) };
  const dependent = { id: 2, name: 'rating', logicRules: [rule] };
  expect(setLogicRules([answered, dependent]).includes(2)).toBe(expected);
  const conditional: Question = {
    id: 3,
    name: 'nps',
    required: 'condition',
    requiredRules: [rule],
  };
  // The same rule must give the same result whether it governs appearing or being required.
  expect(setRequireLogicRules([answered, conditional])[1]?.required).toBe(expected);
});

it('forgets the surveys of this project that no longer exist', () => {
  // Survey 1 still exists and gains the project's id, and survey 2 of project `p` is dropped.
  // Survey 3 belongs to another project and the bare 4 names none, so both stay.
  const stored = [{ id: 1 }, { id: 2, pid: 'p' }, { id: 3, pid: 'q' }, 4];
  expect(filterSurveyList([{ id: 1 }], stored, 'p')).toEqual([
    { id: 1, pid: 'p' },
    { id: 3, pid: 'q' },
    4,
  ]);
});
