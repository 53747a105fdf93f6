import { expect, it, vi } from 'vitest';
import { resolveUploadPermissions } from '../globalConfig/uploadPermissions.ts';
import {
  parseBrandNames,
  parseFontFamilyFromJson,
  parseHeaderLinks,
  parseSharedContactsConfig,
} from './configParsers.ts';
import { getMailTableHoverGroup } from './getMailTableHoverGroup.ts';
import { resolveBrandName } from './resolveBrandName.ts';

it('names the brand per language, with or without a region in its key', () => {
  const names = parseBrandNames('{"default":"甲","en_US":"Acme","zh_TW":"乙"}');
  const resolved = ['fr', 'fr_FR', 'zh_TW', 'zh_HK'].map((key) => resolveBrandName(key, names));
  expect(resolved).toEqual(['Acme', 'Acme', '乙', '甲']);
  expect(resolveBrandName('ja_JP', parseBrandNames('{"en_US":"No default"}'))).toBe('CorVane');
});

it('assigns a stable A/B group', () => {
  expect(['a', ' ABC ', ' '].map(getMailTableHoverGroup)).toEqual([
    'immediate',
    'delay_400ms',
    undefined,
  ]);
});

it('reads malformed configuration as not configured', () => {
  using log = vi.spyOn(console, 'error').mockReturnValue();
  expect(['[{"fontName":"A"}]', '[{}]', '['].map(parseFontFamilyFromJson)).toEqual([
    ['A'],
    undefined,
    undefined,
  ]);
  expect(log).toHaveBeenCalledOnce();
  expect(
    ['{"detailOption":"GROUP"}', '{"detailOption":1}', ''].map(parseSharedContactsConfig),
  ).toEqual([{ detailOption: 'GROUP' }, undefined, undefined]);
  expect(['[{"content":"A"}]', '{}', undefined].map(parseHeaderLinks)).toEqual([
    [{ content: 'A' }],
    [],
    [],
  ]);
});

const off = 'feature-disabled';
it.each([
  // Normal uploads, big uploads: the normal entry, the big entry, the picker, whether it forces big.
  ['true', true, ['loading', 'allowed', 'loading', false]],
  ['false', true, [off, 'allowed', 'allowed', true]],
  ['false', undefined, [off, off, 'allowed', false]],
  ['false', false, [off, off, off, false]],
])(
  'derives upload permissions from %s and %s',
  (normalUploadFeature, bigAttachEnable, expected) => {
    const { uploads, picker } = resolveUploadPermissions({
      localAttachmentUpload: 'allowed',
      areFeaturesLoading: true,
      normalUploadFeature,
      bigAttachEnable,
    });
    expect([
      uploads.normalAttachmentUploadPermission,
      uploads.bigAttachmentUploadPermission,
      picker.permission,
      picker.forceAsBigAttachment,
    ]).toEqual(expected);
  },
);
