/*
 * Draws the fixed greeting of a conversation, with example requests that can be read but not
 * clicked.
 */
import { Sparkles } from 'lucide-react';

/**
 * Pairs of a title and its sample requests. The title is also the React key, so titles must
 * differ.
 */
const EXAMPLES = [
  ['모델 & 엔터티 생성', '"고객관리 모델을 만들어줘", "주문 엔터티 추가해줘"'],
  ['속성 & 관계 관리', '"고객명 속성 추가해줘", "고객-주문 관계 연결해줘"'],
  ['분석 & 질문', '"중복 명칭 엔터티 찾아줘", "관계속성 후보 찾아줘"'],
];

/** Stands at the beginning of every conversation. */
export const Welcome = () => (
  <section className="chat-welcome">
    <span className="chat-welcome-mark">
      <Sparkles size={22} aria-hidden />
    </span>
    <h5>데이터 모델링 AI 어시스턴트</h5>
    <p className="mb-4 text-quiet">무엇을 도와드릴까요?</p>
    {EXAMPLES.map(([title, requests]) => (
      <div key={title} className="chat-example">
        <strong>{title}</strong>
        <p className="text-xs text-quiet">{requests}</p>
      </div>
    ))}
  </section>
);
