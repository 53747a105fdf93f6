import { GlobalErrCode } from 'corvane-err-utils';
import { expect, it } from 'vitest';
import {
  AttachmentStatusToSearchValue,
  GatewayMailGroupAuthorityMap,
  GatewayMailGroupTypeToMailGroupMap,
  globalErrorCodeKeyByValue,
  MailGroupAuthorityToGatewayMailGroupAuthorityMap,
  MailGroupTypeToGatewayMailGroupTypeMap,
  ReadStatusToSearchValue,
  SearchKeywordFieldValueSumCombinationValue,
} from './index.ts';

it.each([
  [
    SearchKeywordFieldValueSumCombinationValue,
    {
      Default: 0,
      All: 7,
      'Subject,Body': 3,
      'Subject,Attachment': 5,
      'Body,Attachment': 6,
      'Body,Subject': undefined,
    },
  ],
  [AttachmentStatusToSearchValue, { withAttachment: '1', withoutAttachment: '0', all: undefined }],
  [ReadStatusToSearchValue, { read: '1', unread: '0', all: undefined }],
  [GatewayMailGroupAuthorityMap, { ANYONE: '0', ONLY_ALLOWED_SENDER: '4', constructor: undefined }],
  [
    MailGroupAuthorityToGatewayMailGroupAuthorityMap,
    { 0: 'ANYONE', 1: undefined, 3: 'GROUP_MEMBER' },
  ],
  [GatewayMailGroupTypeToMailGroupMap, { DEPARTMENT: '1', USERGROUP: '4' }],
  [MailGroupTypeToGatewayMailGroupTypeMap, { 1: 'DEPARTMENT', 3: undefined, 4: 'USERGROUP' }],
  [
    globalErrorCodeKeyByValue,
    { [GlobalErrCode.REQUEST_TIMEOUT]: 'REQUEST_TIMEOUT', REQUEST_TIMEOUT: undefined },
  ],
])('returns what a lookup table holds, and nothing else (%#)', (table, responses) => {
  const found = Object.keys(responses).map((key) => [key, table[key]]);
  expect(Object.fromEntries(found)).toEqual(responses);
});
