import type { ClassificationCategory } from './classificationCriteria';

type Categories = ClassificationCategory[];

/** The class that takes what fits nowhere else: it stays last, and stays. */
export const CATCH_ALL = 'etc';

/** A new category, before the one that takes all the rest. */
export function addCategory(categories: Categories): {
  categories: Categories;
  added: ClassificationCategory;
} {
  const taken = new Set(categories.map(({ key }) => key));
  let key = 'new';
  for (let number = 1; taken.has(key); number++) key = `new${number}`;
  const added = { key, name: '새 카테고리', description: '새 카테고리 설명', keywords: [], examples: [] };
  const rest = categories.findIndex((category) => category.key === CATCH_ALL);
  return { categories: categories.toSpliced(rest < 0 ? categories.length : rest, 0, added), added };
}

/** Why `edited` can't take the place of the category `key`; nothing when it can. */
export function refusalOf(categories: Categories, key: string, edited: ClassificationCategory): string {
  if (!edited.key.trim()) return '키를 입력해주세요.';
  const isTaken = categories.some((other) => other.key !== key && other.key === edited.key.trim());
  return isTaken ? '이미 사용 중인 키입니다.' : '';
}

export const replaceCategory = (
  categories: Categories,
  key: string,
  edited: ClassificationCategory,
): Categories =>
  categories.map((category) => (category.key === key ? { ...edited, key: edited.key.trim() } : category));
