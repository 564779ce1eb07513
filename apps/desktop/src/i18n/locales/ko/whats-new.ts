/** The dialog after an update. Each release brings its own texts. */
import type { whatsNew as english } from '../en/whats-new';

/**
 * Supplies the Korean texts of the update dialog: general labels first, then one group for each
 * release. The release number is written with underscores in the keys, v4_1_0, so it remains one
 * segment between the dots. The picture's alternative text lists five outfits in the same order as
 * the five chips: pajamas, weekend, Halloween, winter holidays, summer; change them together. The
 * directions quote the menu words 옷 and 자동 from host.ts and the screen names 컨트롤 센터 and 펫 from
 * control-center.ts, so renaming one there would leave these directions pointing at a label that
 * no longer exists. The tone is the softer -요.
 */
export const whatsNew: Record<keyof typeof english, string> = {
  'whatsNew.eyebrow': '새로워졌어요',
  'whatsNew.closeAria': '새 소식 닫기',
  'whatsNew.dismiss': '알겠어요',
  'whatsNew.version': '버전 {version}',
  'whatsNew.showcaseLabel': '손 흔드는 Quillby',
  'whatsNew.chipsLabel': '옷 예시',
  'whatsNew.releaseNotes': '릴리스 노트',
  'whatsNew.v4_1_0.headline': '옷과 옷장',
  'whatsNew.v4_1_0.summary':
    '이제 펫이 일정에 맞춰 옷을 갈아입어요. 밤에는 잠옷, 주말에는 편한 옷, 계절과 명절 옷도 있어요.',
  'whatsNew.v4_1_0.artAlt': '평소 모습의 Quillby와 다섯 가지 옷: 잠옷, 주말, 핼러윈, 연말연시, 여름',
  'whatsNew.v4_1_0.contextMenu.title': '펫 우클릭 → 옷',
  'whatsNew.v4_1_0.contextMenu.body': "지금 입힐 옷을 고르거나 '자동'으로 일정에 맡기세요.",
  'whatsNew.v4_1_0.wardrobe.title': '컨트롤 센터 → 펫 → 옷장',
  'whatsNew.v4_1_0.wardrobe.body': '무엇을 언제 입을지 마음대로 정하세요.',
  'whatsNew.v4_1_0.chip.pajamas': '잠옷',
  'whatsNew.v4_1_0.chip.weekend': '주말',
  'whatsNew.v4_1_0.chip.halloween': '핼러윈',
  'whatsNew.v4_1_0.chip.winterHolidays': '연말연시',
  'whatsNew.v4_1_0.chip.summer': '여름',
  'whatsNew.v4_1_0.cta.quillby': 'Quillby의 옷장 구경하기',
};
