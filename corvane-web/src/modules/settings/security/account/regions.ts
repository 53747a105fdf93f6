import { regionNumberList } from 'corvane-spec';

/** Each calling code with the ISO code of its region, which the browser names in any language. */
const regionsByCode = new Map(
  `86CN 852HK 853MO 886TW 1US 81JP 82KR 65SG 60MY 91IN 66TH 84VN 856LA 855KH 95MM 62ID 673BN 63PH
  61AU 64NZ 44GB 971AE 93AF 355AL 213DZ 1684AS 376AD 244AO 1264AI 1268AG 54AR 374AM 297AW 43AT 994AZ
  1242BS 973BH 880BD 1246BB 375BY 32BE 501BZ 229BJ 1441BM 975BT 591BO 387BA 267BW 55BR 359BG 226BF
  257BI 237CM 238CV 1345KY 236CF 235TD 56CL 57CO 269KM 682CK 506CR 385HR 53CU 599CW 357CY 420CZ 243CD
  45DK 253DJ 1767DM 1809DO 670TL 593EC 20EG 503SV 240GQ 291ER 372EE 251ET 298FO 679FJ 358FI 33FR 594GF
  689PF 241GA 220GM 995GE 49DE 233GH 350GI 30GR 299GL 1473GD 590GP 1671GU 502GT 224GN 245GW 592GY
  509HT 504HN 36HU 354IS 98IR 964IQ 353IE 972IL 39IT 225CI 1876JM 962JO 7RU 254KE 686KI 965KW 996KG
  371LV 961LB 266LS 231LR 218LY 423LI 370LT 352LU 389MK 261MG 265MW 960MV 223ML 356MT 596MQ 222MR
  230MU 52MX 373MD 377MC 976MN 382ME 1664MS 212MA 258MZ 264NA 977NP 31NL 687NC 505NI 227NE 234NG 47NO
  968OM 92PK 680PW 970PS 507PA 675PG 595PY 51PE 48PL 351PT 1787PR 974QA 242CG 262RE 40RO 250RW 1869KN
  1758LC 508PM 1784VC 685WS 378SM 239ST 966SA 221SN 381RS 248SC 232SL 1721SX 421SK 386SI 677SB 252SO
  27ZA 34ES 94LK 249SD 597SR 268SZ 46SE 41CH 963SY 992TJ 255TZ 228TG 676TO 1868TT 216TN 90TR 993TM
  1649TC 256UG 380UA 598UY 998UZ 678VU 58VE 1340VI 1284VG 967YE 260ZM 263ZW`
    .split(/\s+/)
    .map((entry) => [Number.parseInt(entry, 10), entry.slice(-2)]),
);

export function listRegionOptions(language: string) {
  const names = new Intl.DisplayNames(language.replace('_', '-'), { type: 'region' });
  return regionNumberList.map((value) => {
    const region = regionsByCode.get(value);
    return { value, label: region ? `${names.of(region)} +${value}` : `+${value}` };
  });
}

/** Their numbers keep a leading 0 when they are called from abroad. */
const regionsWithLeadingZero = [39, 225, 242, 378];

/** Writes a number as the service dials it, whether or not the user typed the region's code too. */
export function toSecurityMobile(region: number, typed: string): string {
  const digits = typed.replace(/\D/g, '');
  const isInternational = typed.trim().startsWith('+') || digits.startsWith('00');
  const international = digits.replace(/^00/, '');
  const national =
    isInternational && international.startsWith(`${region}`)
      ? international.slice(`${region}`.length)
      : digits;
  const isZeroKept = regionsWithLeadingZero.includes(region);
  return `00${region}${isZeroKept ? national : national.replace(/^0+/, '')}`;
}

/** The calling code of the system's region. */
export function getInitialRegion(): number {
  const { region } = new Intl.Locale(navigator.language).maximize();
  return regionNumberList.find((code) => regionsByCode.get(code) === region) ?? 1;
}
