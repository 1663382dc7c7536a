/*
 * Shows tooltips, avatars, badges, spinners, a loading overlay, cards and alerts in two sections.
 * Nearly everything is constant; the one piece of state is a flag that a button toggles and the
 * overlay reads. Avatar colours come from a function that a hook returns and that is then called
 * for each name.
 */
import { Bell, Save, User } from 'lucide-react';
import { useState } from 'react';
import {
  Alert,
  Avatar,
  Badge,
  Button,
  Card,
  LoadingOverlay,
  Spinner,
  Tooltip,
  useColorByName,
} from '@/ui/kit';
import { Row, Section } from './Section';

/**
 * Each entry is both an alert's type and its key.
 */
const STATUSES = ['info', 'success', 'warning', 'danger'] as const;
/**
 * The names are the avatars' keys, so they must differ. The avatar shows slice(1), which drops the
 * first character: 김민준 becomes 민준.
 */
const PEOPLE = ['김민준', '이서연', '박도윤', '최지우', '정하준'];

export function DisplaySamples() {
  // The result of colorOf is joined into className, so it has to be class names and not a bare
  // colour value. The hook is called here because hooks may not run inside the map over PEOPLE;
  // the function it returns is called there instead.
  const colorOf = useColorByName();
  // The overlay's progress is a constant 3 of 10, so it doesn't advance while the overlay is
  // shown.
  const [isLoading, setIsLoading] = useState(false);
  return (
    <>
      <Section title="Tooltip, Avatar, Badge, Spinner">
        <Row>
          <Tooltip title="저장">
            <Button icon={<Save />} />
          </Tooltip>
          <Tooltip title="엔터티의 논리 이름과 물리 이름을 함께 보여 줍니다." placement="right" isOpen>
            <Button>늘 보이는 설명</Button>
          </Tooltip>
        </Row>
        <Row>
          <Avatar size="sm" icon={<User size={16} />} />
          <Avatar icon={<User size={20} />} className="bg-blue-100 text-blue-600" />
          <Avatar size="lg" shape="rounded">
            김민준아
          </Avatar>
          <Avatar shape="square">JW</Avatar>
          <Avatar.Group chained omittedAvatarTooltip>
            {PEOPLE.map((name) => (
              <Avatar key={name} size={30} className={`${colorOf(name)} text-xs text-white`}>
                {name.slice(1)}
              </Avatar>
            ))}
          </Avatar.Group>
        </Row>
        <Row>
          <Badge content={120}>
            <Button icon={<Bell />} title="알림" />
          </Badge>
          <Badge>
            <Button icon={<Bell />} title="알림" />
          </Badge>
          <Badge content={120} />
          <Badge
            content="완료"
            className="bg-emerald-100 text-emerald-700 dark:bg-emerald-500/20 dark:text-emerald-100"
          />
          <Spinner />
          <Spinner size={30} color="emerald-500" />
          <Button onClick={() => setIsLoading(!isLoading)}>진행 표시</Button>
          <LoadingOverlay
            loading={isLoading}
            message="클라우드에 저장 중..."
            progress={{ current: 3, total: 10 }}
          />
        </Row>
      </Section>
      <Section title="Card, Alert">
        <Card header="모델 요약" headerExtra={<Button size="xs">새로 고침</Button>} headerBorder>
          엔터티 42개, 관계 57개
        </Card>
        <Card bordered clickable footer="어제 고침" footerBorder>
          주문 관리
        </Card>
        {STATUSES.map((type) => (
          <Alert key={type} type={type} showIcon>
            이메일 또는 비밀번호가 올바르지 않습니다.
          </Alert>
        ))}
      </Section>
    </>
  );
}
