/*
 * Shows progress bars and circles, steps, segments, tags, a timeline and skeletons. Only the first
 * Steps is tied to state: it gets the current step and writes a new one through its change
 * handler. The second has a fixed step and an error status, and the segments get default values
 * only.
 */
import { useState } from 'react';
import { Progress, Segment, Skeleton, Steps, Tag, Timeline } from '@/ui/kit';
import { Row, Section } from './Section';

/**
 * The titles are also the keys of the items, so they must differ.
 */
const STEPS = ['단어 추출', '용어 결정', '결과 확인'];

/**
 * The percentages include edge values: 0, the fraction 72.5, and 150, which lies past 100 and
 * comes with its own text.
 */
export function ProgressSamples() {
  // The setter itself is the change handler, so the number that the control reports becomes the
  // current step unchanged.
  const [step, setStep] = useState(1);
  // Placed in both Steps, so the horizontal and the vertical one show the same items. No item says
  // whether it is done or failed; current and status are given to the parent.
  const steps = STEPS.map((title) => <Steps.Item key={title} title={title} description="모델 전체" />);
  return (
    <>
      <Section title="Progress, Steps">
        <Progress percent={45} />
        <Progress percent={72.5} size="sm" color="purple-500" />
        <Progress percent={150} color="green-500" customInfo="완료" />
        <Row>
          <Progress variant="circle" percent={65} width={80} />
          <Progress variant="circle" percent={65} width={80} gapDegree={70} gapPosition="bottom" />
          <Progress variant="circle" percent={0} width={80} />
        </Row>
        <Steps current={step} onChange={setStep}>
          {steps}
        </Steps>
        <Steps current={1} status="error" vertical>
          {steps}
        </Steps>
      </Section>
      <Section title="Segment, Tag, Timeline, Skeleton">
        <Row>
          <Segment defaultValue="logical">
            <Segment.Item value="logical">논리</Segment.Item>
            <Segment.Item value="physical">물리</Segment.Item>
            <Segment.Item value="both" disabled>
              함께
            </Segment.Item>
          </Segment>
          <Segment selectionType="multiple" size="xs" defaultValue={['key', 'type']}>
            <Segment.Item value="key">식별자</Segment.Item>
            <Segment.Item value="type">자료형</Segment.Item>
          </Segment>
        </Row>
        <Row>
          <Tag>표준</Tag>
          <Tag prefix prefixClass="bg-emerald-500">
            확정
          </Tag>
          <Tag suffix>검토 중</Tag>
        </Row>
        <Timeline>
          <Timeline.Item>모델을 만들었습니다.</Timeline.Item>
          <Timeline.Item media={<Tag>공유</Tag>}>그룹에 공유했습니다.</Timeline.Item>
          <Timeline.Item>엔터티 12개를 추가했습니다.</Timeline.Item>
        </Timeline>
        <Row>
          <Skeleton variant="circle" />
          <Skeleton width={160} />
        </Row>
      </Section>
    </>
  );
}
