import { describe, expect, it } from 'vitest';
import { parseMailToUri } from './index.ts';

const encode = encodeURIComponent;

describe('parseMailToUri', () => {
  it('reads recipients of path and field, groups and quoted names included', () => {
    const path = encode('Team: a@x.example, "Lee, Ann" <b+lists@x.example>;, c@x.example');
    expect(
      parseMailToUri(`mailto:${path}?to=${encode('李安 <d@x.example>')}&cc=e@x.example`),
    ).toEqual({
      to: [
        { addr: 'a@x.example' },
        { addr: 'b+lists@x.example', name: 'Lee, Ann' },
        { addr: 'c@x.example' },
        { addr: 'd@x.example', name: '李安' },
      ],
      cc: [{ addr: 'e@x.example' }],
      bcc: [],
    });
  });

  it('takes the first field of each name, in lower case only', () => {
    const link = parseMailToUri(
      'mailto:?cc=a@x.example&cc=b@x.example&CC=c@x.example&BCC=d@x.example',
    );
    expect(link).toEqual({ to: [], cc: [{ addr: 'a@x.example' }], bcc: [] });
  });

  it('keeps plus signs of addresses and reads them as spaces in texts', () => {
    const link = parseMailToUri('mailto:a+1@x.example?bcc=b+2@x.example&subject=1+1%2B1&body=');
    expect(link).toMatchObject({
      to: [{ addr: 'a+1@x.example' }],
      bcc: [{ addr: 'b+2@x.example' }],
      subject: '1 1+1',
      body: '',
    });
  });

  it('keeps what is no address, so that nothing is lost', () => {
    expect(parseMailToUri('mailto:everybody,%22a@x.example').to).toEqual([
      { addr: 'everybody' },
      { addr: '"a@x.example' },
    ]);
  });

  it.each([
    ['attach=/home/ann/1+1.pdf&attach=b.pdf', ['1+1.pdf', 'b.pdf']],
    [`attachment=${encode("'file:///tmp/Q3%20report%25.pdf'")}`, ['Q3 report%.pdf']],
    [`attach=${encode('file:///tmp/100%.pdf')}`, ['100%.pdf']],
    ['attach=&attach=/home/ann/&subject=a', undefined],
  ])('reads only the names of the files to attach from %s', (fields, names) => {
    expect(parseMailToUri(`mailto:?${fields}`).fileNames).toEqual(names);
  });

  it.each(['a@x.example', 'mailto:%ff@x.example'])('throws for %j', (uri) => {
    expect(() => parseMailToUri(uri)).toThrow();
  });

  it('reads ten thousand recipients', () => {
    const path = Array.from({ length: 10_000 }, (_, i) => `person${i}@x.example`).join(',');
    expect(parseMailToUri(`mailto:${path}?subject=%ff%f0`).to).toHaveLength(10_000);
  });
});
