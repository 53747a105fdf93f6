const chineseDigits = '零一二三四五六七八九';
const chineseUnits = ['', '十', '百', '千'];
const romanNumerals = Object.entries({
  M: 1000,
  CM: 900,
  D: 500,
  CD: 400,
  C: 100,
  XC: 90,
  L: 50,
  XL: 40,
  X: 10,
  IX: 9,
  V: 5,
  IV: 4,
  I: 1,
});

function chineseBelowTenThousand(value: number): string {
  let text = '';
  let lowerDigit = 0;
  for (const [position, digit] of [...String(value)].map(Number).reverse().entries()) {
    if (digit > 0) text = `${chineseDigits[digit]}${chineseUnits[position]}${text}`;
    else if (lowerDigit > 0) text = `零${text}`;
    lowerDigit = digit;
  }
  return text;
}

export function arabicToChinese(value: number): string {
  if (value <= 0) return '';
  if (value < 10_000) {
    const text = chineseBelowTenThousand(value);
    return value >= 10 && value <= 19 ? text.slice(1) : text;
  }
  const rest = value % 10_000;
  const gap = rest > 0 && rest < 1000 ? '零' : '';
  return `${arabicToChinese(Math.floor(value / 10_000))}万${gap}${chineseBelowTenThousand(rest)}`;
}

/** A to Z, then AA, AB and so on. */
export function arabicToLetter(value: number): string {
  if (value <= 0) return '';
  return (
    arabicToLetter(Math.floor((value - 1) / 26)) + String.fromCharCode(65 + ((value - 1) % 26))
  );
}

/** Plain digits outside the range from 1 to 3999. */
export function arabicToRoman(value: number): string {
  if (value < 1 || value > 3999) return String(value);
  let rest = value;
  let text = '';
  for (const [numeral, worth] of romanNumerals) {
    text += numeral.repeat(Math.floor(rest / worth));
    rest %= worth;
  }
  return text;
}

/** Writes a number in one of the Office Open XML numbering formats. */
export function formatListNumber(value: number, format: string): string {
  switch (format) {
    case 'decimalZero':
      return String(value).padStart(2, '0');
    case 'chineseCounting':
    case 'chineseCountingThousand':
    case 'japaneseCounting':
      return arabicToChinese(value);
    case 'upperLetter':
      return arabicToLetter(value);
    case 'lowerLetter':
      return arabicToLetter(value).toLowerCase();
    case 'upperRoman':
      return arabicToRoman(value);
    case 'lowerRoman':
      return arabicToRoman(value).toLowerCase();
    default:
      return String(value);
  }
}
