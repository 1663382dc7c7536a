/*
 * Shows tabs, form items and a scrolling list. The tabs are drawn once per variant and start from
 * a default, with no state here. The forms are drawn once per layout and share one flag, so the
 * button under them turns the error on or off in all of them at once.
 */
import { KeyRound } from 'lucide-react';
import { useState } from 'react';
import { Button, FormContainer, FormItem, Input, ScrollBar, Tabs } from '@/ui/kit';
import { Section } from './Section';

/**
 * Each name also ends the ids of that form's inputs: for 'vertical', the label's htmlFor and the
 * input's id are both "name-vertical". Without the suffix the forms would repeat the same ids, and
 * a label could lead to an input in another form.
 */
const LAYOUTS = ['vertical', 'horizontal', 'inline'] as const;

/**
 * A tab and its content belong together by an equal value, so the two must be renamed together.
 * The disabled tab has no content.
 */
function TabsSample({ variant }: { variant: 'underline' | 'pill' }) {
  return (
    <Tabs defaultValue="structural" variant={variant}>
      <Tabs.TabList>
        <Tabs.TabNav value="structural" icon={<KeyRound />}>
          구조 분석
        </Tabs.TabNav>
        <Tabs.TabNav value="semantic">의미 분석</Tabs.TabNav>
        <Tabs.TabNav value="attribute" disabled>
          속성 분석
        </Tabs.TabNav>
      </Tabs.TabList>
      <Tabs.TabContent value="structural" className="py-3">
        관계가 많은 엔터티부터 살펴봅니다.
      </Tabs.TabContent>
      <Tabs.TabContent value="semantic" className="py-3">
        이름의 뜻으로 살펴봅니다.
      </Tabs.TabContent>
    </Tabs>
  );
}

export function PageSamples() {
  // Starts true so that the error shows at once. The flag goes to both the FormItem and its Input,
  // since each takes its own invalid prop.
  const [isInvalid, setIsInvalid] = useState(true);
  return (
    <>
      <Section title="Tabs">
        <TabsSample variant="underline" />
        <TabsSample variant="pill" />
      </Section>
      <Section title="FormItem">
        {LAYOUTS.map((layout) => (
          <FormContainer key={layout} layout={layout}>
            <FormItem
              label="이름"
              asterisk
              htmlFor={`name-${layout}`}
              invalid={isInvalid}
              errorMessage="이름을 입력하세요"
            >
              <Input id={`name-${layout}`} invalid={isInvalid} placeholder="홍길동" />
            </FormItem>
            <FormItem label="비밀번호 확인" htmlFor={`again-${layout}`}>
              <Input id={`again-${layout}`} type="password" />
            </FormItem>
          </FormContainer>
        ))}
        <Button onClick={() => setIsInvalid(!isInvalid)}>오류 바꾸기</Button>
      </Section>
      <Section title="ScrollBar">
        <div className="h-24">
          <ScrollBar autoHide>
            {Array.from({ length: 12 }, (_, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the rows never change
              <div key={at}>알림 {at + 1}: 모델이 공유되었습니다.</div>
            ))}
          </ScrollBar>
        </div>
      </Section>
    </>
  );
}
