/*
 * Edits how entities are sorted into areas and types, and which names are suggested from that.
 * Both category lists share one draft, which the parent holds and passes in. `Categories` reads
 * its list from the record, hands `CategoryTable` the draft only if it belongs to that list, and
 * writes the changed list back to the same path. Opening, changing and closing the draft go up to
 * the parent, so a half-typed category isn't in the record yet.
 */
import { Boxes, Plus, Shapes, Tags } from 'lucide-react';
import { isRecord } from '@/core/support/nested';
import { Button, CheckPart, Fold, RecordBox, useRecordPart } from '@/ui/kit';
import { type CategoryForm, CategoryTable } from './CategoryTable';
import { CriteriaSection } from './CriteriaSection';
import type { ClassificationCategory } from './classificationCriteria';

/** Lets the user edit a category, or a new one. */
export type OpenForm = (list: CategoryForm['list'], category?: ClassificationCategory) => void;

interface Props {
  /** At most one category of both lists is edited at a time: another one takes over what was typed. */
  form: CategoryForm | undefined;
  /**
   * With a category it opens that one for editing; with the list alone, as from the plus button,
   * it asks for a new one.
   */
  openForm: OpenForm;
  /**
   * Takes each change of the draft; undefined closes it.
   */
  setForm: (form: CategoryForm | undefined) => void;
}

export function ClassificationSection(forms: Props) {
  return (
    <CriteriaSection
      title="엔터티 분류 기준"
      icon={<Shapes size={16} aria-hidden />}
      asksLLM
      tag="영역/유형 분류 → 명명 제안"
      example={
        <>
          영역 "고객" + 업무 "연락처" + 유형 "기본" → 엔터티명 후보 <strong>고객연락처기본</strong>
        </>
      }
    >
      <RecordBox title="LLM 분류 설정">
        <CheckPart path="useLLM" label="LLM을 사용하여 분류" />
        <AttributeLimit />
      </RecordBox>
      <Categories list="domain" title="영역 분류" {...forms} />
      <Categories list="type" title="유형 분류" {...forms} />
      <Fold isInner title="엔터티명 제안 설정">
        <CheckPart path="namingSuggestion.enabled" label="명명 제안 활성화" />
        <CheckPart path="namingSuggestion.omitBasicSuffix" label="'기본' 유형 접미어 생략" />
        <NamingExamples />
      </Fold>
    </CriteriaSection>
  );
}

/**
 * Shows the limit without a control to change it: with the default of 10 the note says "최대 10개".
 */
function AttributeLimit() {
  const [limit] = useRecordPart('maxAttributesForLLM');
  return (
    <p className="record-note">엔터티명과 속성명(최대 {String(limit)}개)을 LLM에 전달하여 분류합니다.</p>
  );
}

interface CategoriesProps extends Props {
  list: CategoryForm['list'];
  title: string;
}

/**
 * The draft is passed on only when its `list` matches. Otherwise editing "etc" among the areas
 * would open the "etc" row among the types as well.
 */
function Categories({ list, title, form, openForm, setForm }: CategoriesProps) {
  // `list` is part of the path: "domain" leads to `domainClassification.categories`, "type" to
  // `typeClassification.categories`.
  const [value, change] = useRecordPart(`${list}Classification.categories`);
  // The value comes from settings and may have any shape: what is no list counts as empty, and
  // entries that are no records are left out. The cast doesn't check the fields, so code that
  // reads them must cope with missing ones. Later changes start from this filtered list.
  const categories = (Array.isArray(value)
    ? value.filter(isRecord)
    : []) as unknown as ClassificationCategory[];
  const Icon = list === 'domain' ? Boxes : Tags;
  return (
    <Fold
      isInner
      icon={<Icon size={15} aria-hidden />}
      title={title}
      aside={<span className="criteria-tag">{categories.length}개 카테고리</span>}
      openAside={
        <Button
          size="xs"
          variant="plain"
          title="카테고리 추가"
          icon={<Plus />}
          onClick={() => openForm(list)}
        />
      }
    >
      <CategoryTable
        categories={categories}
        onChange={change}
        form={form?.list === list ? form : undefined}
        onEdit={(category) => openForm(list, category)}
        onFormChange={setForm}
      />
    </Fold>
  );
}

/**
 * A read-only preview. The results are stored texts, not worked out from the pattern, so a new
 * default pattern needs new examples as well.
 */
function NamingExamples() {
  const [pattern] = useRecordPart('namingSuggestion.pattern');
  const [value] = useRecordPart('namingSuggestion.examples');
  // Empty parts are dropped when an example is shown: 고객, no business and 이력 read "고객 + 이력 →
  // 고객이력". The results serve as React keys and so must differ from each other.
  const examples = Array.isArray(value) ? value.filter(isRecord) : [];
  return (
    <div className="record-box">
      <p>
        명명 패턴: <code>{String(pattern ?? '')}</code>
      </p>
      <h6>예시:</h6>
      {examples.map(({ domain, business, type, result }) => (
        <p key={String(result)}>
          {[domain, business, type].filter(Boolean).join(' + ')} → <strong>{String(result)}</strong>
        </p>
      ))}
    </div>
  );
}
