import { lookupTable } from '../utils/lookupTable.ts';
import { NumericBoolean } from '../utils/specialBoolean.ts';
import type { ValueOf } from '../utils/valueOf.ts';

/** The parts of a mail in which a keyword is searched: bits that are added up. */
export const SearchKeywordFieldValue = {
  Subject: 1,
  Body: 2,
  Attachment: 4,
  All: 7,
  Default: 0,
} as const;
export type SearchKeywordFieldValue = ValueOf<typeof SearchKeywordFieldValue>;

/** The choices of parts that have a name. */
export const SearchKeywordFieldValueSumCombinationKey = {
  Subject: 'Subject',
  Body: 'Body',
  Attachment: 'Attachment',
  All: 'All',
  Default: 'Default',
  SubjectAndBody: 'Subject,Body',
  SubjectAndAttachment: 'Subject,Attachment',
  BodyAndAttachment: 'Body,Attachment',
} as const;
export type SearchKeywordFieldValueSumCombinationKey = ValueOf<
  typeof SearchKeywordFieldValueSumCombinationKey
>;

const { Subject, Body, Attachment } = SearchKeywordFieldValue;

/** The sum of bits that a named choice stands for. */
export const SearchKeywordFieldValueSumCombinationValue = lookupTable<number>([
  ...Object.entries(SearchKeywordFieldValue),
  [SearchKeywordFieldValueSumCombinationKey.SubjectAndBody, Subject + Body],
  [SearchKeywordFieldValueSumCombinationKey.SubjectAndAttachment, Subject + Attachment],
  [SearchKeywordFieldValueSumCombinationKey.BodyAndAttachment, Body + Attachment],
]);

/** The filter of the search form as a parameter; "all" sets none. */
export const AttachmentStatusToSearchValue = lookupTable<NumericBoolean>([
  ['withAttachment', NumericBoolean.True],
  ['withoutAttachment', NumericBoolean.False],
]);

/** The filter of the search form as a parameter; "all" sets none. */
export const ReadStatusToSearchValue = lookupTable<NumericBoolean>([
  ['read', NumericBoolean.True],
  ['unread', NumericBoolean.False],
]);
