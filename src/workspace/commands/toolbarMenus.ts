export type MenuGroup = 'model' | 'extension' | 'diagram' | 'community';

export interface CommandEntry {
  label: string;
  /** The command code, unique over the whole table. */
  shortLabel: string;
  type?: 'submenu';
  children?: CommandEntry[];
  /** Roles that see the entry; without it everyone does. */
  authority?: string[];
}

/** One row of a menu. */
export type ToolbarMenuEntry = CommandEntry | { type: 'divider' };

const command = (shortLabel: string, label: string, authority?: string[]): CommandEntry => ({
  label,
  shortLabel,
  authority,
});

const submenu = (
  shortLabel: string,
  label: string,
  children: [code: string, label: string][],
): CommandEntry => ({
  label,
  shortLabel,
  type: 'submenu',
  children: children.map(([code, text]) => ({ label: text, shortLabel: code })),
});

const divider: ToolbarMenuEntry = { type: 'divider' };

/** Every command of the workspace. Menus, icons and the favourites bar are drawn from it. */
export const toolbarMenus: Record<MenuGroup, ToolbarMenuEntry[]> = {
  model: [
    command('N', '신규'),
    command('CO', '클라우드 열기'),
    command('CS', '클라우드 저장'),
    command('CP', '복제'),
    divider,
    command('O', '파일 가져오기'),
    command('S', '파일 내보내기'),
    command('IE', '엑셀 가져오기'),
    command('EE', '엑셀 내보내기'),
    command('ID', 'DDL 가져오기'),
    command('ED', 'DDL 내보내기'),
    divider,
    command('CA', '모든 모델 닫기'),
    command('MC', '모델 설정'),
  ],
  extension: [
    command('AC', 'AI 채팅'),
    submenu('MA', '모델분석', [
      ['CEA', '핵심엔터티 파악'],
      ['RI', '관계 추정'],
      ['EC', '엔터티 분류'],
      ['CK', '후보키 찾기'],
      ['ES', '엔터티 요약'],
    ]),
    submenu('QA', '품질분석', [
      ['QI', '품질조사'],
      ['QM', '모델반영'],
    ]),
    submenu('SI', '표준조사', [
      ['SN', '명명규칙 조사'],
      ['SW', '단어 후보 조사'],
      ['ST', '용어 후보 조사'],
      ['SD', '도메인 후보 조사'],
    ]),
    command('STA', '표준분석'),
    command('STDICT', '표준사전'),
    submenu('MR', '모델정제', [
      ['ENR', '엔터티명 정제'],
      ['ANR', '속성명 정제'],
      ['RRA', '정제결과 반영'],
    ]),
    submenu('MBO', '모델 일괄 작업', [['ABO', '속성 일괄 작업']]),
  ],
  diagram: [
    command('E', '엔터티 추가'),
    submenu('REL', '관계선', [
      ['IR', '식별 관계선'],
      ['NR', '비식별 관계선'],
      ['UR', '미확정 관계선'],
    ]),
    command('LD', '논리 ERD'),
    command('PD', '물리 ERD'),
    command('MD', '메모 추가'),
    command('PC', '물리 전환'),
    command('IM', '이미지다운로드'),
    command('PF', 'PDF내보내기'),
    command('DT', '다이어그램테스트', ['ADMIN']),
    command('AA', '관계선 자동조정'),
  ],
  community: [
    command('OP', '모델 공개하기'),
    command('KVX', '공개모델 검색'),
    divider,
    command('SG', '공유 그룹 관리'),
    command('SJ', '공유그룹 참여'),
    command('GM', '모델 공유하기'),
    command('GS', '공유모델 검색'),
  ],
};

/** Order and titles of the menus in the header. */
export const MENU_TITLES: [MenuGroup, string][] = [
  ['model', '모델'],
  ['diagram', '다이어그램'],
  ['community', '커뮤니티'],
  ['extension', '확장'],
];

/** All commands of a menu, those of its submenus included. */
export const commandsOf = (group: MenuGroup): CommandEntry[] =>
  toolbarMenus[group].flatMap((entry) =>
    entry.type === 'divider' ? [] : [entry, ...(entry.children ?? [])],
  );

/** The entry with this code in `group`, itself or inside a submenu. */
export const findCommand = (group: MenuGroup, code: string): CommandEntry | undefined =>
  commandsOf(group).find((entry) => entry.shortLabel === code);
