/** Top-level domains that business addresses use and that the link detector doesn't know itself. */
export const ADDITIONAL_EMAIL_TLDS: readonly string[] = [
  ...`
    academy agency amazon app apple art auto baidu bank bio blog bot business capital care cat
    center chat city click clinic cloud club codes college company computer consulting cool data
    design dev digital domains earth eco education email energy engineering enterprises events
    family finance foundation fun fund games global gold google green group guide health help
    holdings host hosting hotel house icu inc industries ink institute insure int international
    jobs kim land law legal life limited link live llc love ltd management market marketing media
    microsoft mil mobi money music network news ngo one ong online ooo page partners pay pet photo
    photos play plus post press pub red ren review run sale school science security services
    shopping show site social software solutions space sport store studio style support systems
    tax team tech technology tel today tools top town trade training travel university ventures
    video vip wang website wiki win work works world xin xyz zone
  `
    .trim()
    .split(/\s+/),
  ...'中国 中國 中文网 信息 公司 商城 在线 我爱你 手机 网店 网址 网络 集团'.split(' '),
];
