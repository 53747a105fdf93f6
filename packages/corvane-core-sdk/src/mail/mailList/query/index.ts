export {
  type ICorvaneDate,
  isMailListQueryDateStaticRange,
  type MailListQueryDateRange,
  type MailListQueryDateStaticRange,
  MailListQueryDateStaticRanges,
} from './dateRange.ts';
export * from './encodeQueryParams.ts';
export { convertQueryParamsToKQL, queryMailListKQL } from './kql.ts';
export * from './queryParams.ts';
