import { GlobalErrCode } from 'corvane-err-utils';
import { describe, expect, it } from 'vitest';
import {
  compareIPv6,
  getFileExtensionByName,
  isImageExtension,
  isSubdomain,
  isValidPassword,
  jsonParse,
  jsonStringify,
} from './index.ts';

describe('file names', () => {
  it.each([
    ['scan.tar.GZ', 'GZ'],
    ['scan.pdf ', 'pdf '],
    ['scan.100%', '100%'],
    ['scan.', undefined],
    ['scan', undefined],
    ['scan.x-ray', undefined],
    ['scan.été', undefined],
  ])('finds the extension of %j', (name, extension) => {
    expect(getFileExtensionByName(name)).toBe(extension);
  });

  it('knows images in any letter case', () => {
    expect(['JPG', 'heic', 'pdf', '', undefined].map(isImageExtension)).toEqual([
      true,
      true,
      false,
      false,
      false,
    ]);
  });
});

describe('JSON', () => {
  it('reads and writes values', () => {
    expect(jsonParse('{"a":[null]}').value).toEqual({ a: [null] });
    expect(jsonStringify({ a: 1, b: 2 }, ['b'], 1).value).toBe('{\n "b": 2\n}');
    expect(jsonStringify(undefined).value).toBeUndefined();
  });

  it('returns failures with their exception', () => {
    const cycle: unknown[] = [];
    cycle.push(cycle);
    expect(jsonStringify(cycle).value).toMatchObject({
      code: GlobalErrCode.JSON_STRINGIFY_ERROR,
      reason: expect.stringContaining('circular'),
      cause: expect.any(TypeError),
    });
    const unreadable = jsonParse('x'.repeat(150)).value;
    expect(unreadable).toMatchObject({
      code: GlobalErrCode.JSON_PARSE_SYNTAX_ERROR,
      cause: expect.any(SyntaxError),
    });
  });
});

describe('addresses of computers', () => {
  it('tells a subdomain from the domain itself and from a name that only ends alike', () => {
    const domains = ['a.mail.firm.example', 'firm.example', 'myfirm.example'];
    expect(domains.map((domain) => isSubdomain(domain, 'firm.example'))).toEqual([
      true,
      false,
      false,
    ]);
  });

  it('orders IPv6 addresses by their value', () => {
    expect(compareIPv6('2001:DB8::1', '2001:db8:0:0:0:0:0:1')).toBe(0);
    expect(compareIPv6('::ffff:192.0.2.1', '::ffff:c000:201')).toBe(0);
    expect(compareIPv6('::1.2.3.4', '::102:304')).toBe(0);
    expect(compareIPv6('::2', '::10')).toBe(-1);
    expect(compareIPv6('1::', '::ffff')).toBe(1);
    expect(() => compareIPv6('192.0.2.1', '::1')).toThrow();
  });
});

describe('isValidPassword', () => {
  it.each([
    ['aB3(aB3', 'ann@firm.example', false],
    ['aB3(aB3(', 'ann@firm.example', true],
    [`aB3${'a'.repeat(61)}`, 'ann@firm.example', true],
    [`aB3${'a'.repeat(62)}`, 'ann@firm.example', false],
    ['lower12(case', 'ann@firm.example', true],
    ['lower1234case', 'ann@firm.example', false],
    ['sécret12', 'ann@firm.example', true],
    ['12xANNx(ab', 'ann@firm.example', false],
    ['aB3(aB3(', '', false],
  ])('judges %j of %j', (password, loginEmail, isValid) => {
    expect(isValidPassword({ password, loginEmail })).toBe(isValid);
  });
});
