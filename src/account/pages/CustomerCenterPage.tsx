/*
 * Shows the support's contact data and help texts, and turns an inquiry into a letter in the
 * user's own mail program. The form hands its values to send, which lets openMail build a mailto
 * address and open it. The boolean that comes back decides both the alert shown here and whether
 * the form empties itself. Without a support address neither the mail section nor the form is
 * rendered.
 */
import { useState } from 'react';
import { copyText } from '@/core/bus/copyText';
import { wait } from '@/core/support/wait';
import { ActionLink, Alert } from '@/ui/kit';
import { useFleeting } from '@/ui/useFleeting';
import { type Inquiry, InquiryForm } from './InquiryForm';
import { BackButton } from './legal/BackButton';
import './frame/frame.css';
import './legal/legal.css';

/**
 * Either value may be empty; the page then leaves out the part that depends on it.
 */
const { SUPPORT_MAIL, SUPPORT_PHONE } = __SERVICES__;
/** How long a mail program may take to open. */
const OPENING_MS = 2000;

/** Windows opens no longer addresses, and says nothing. */
const MOST_ADDRESS = 2000;

/**
 * Both parts are percent-encoded, so that an "&" or a line break in the user's text can't end or
 * split a parameter.
 */
const mailAddressOf = (subject: string, body: string) =>
  `mailto:${SUPPORT_MAIL}?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(body)}`;

/** Opens the user's mail program with his inquiry in it. A long one waits on the clipboard, if that takes it. */
async function openMail({ name, email, subject, message }: Inquiry): Promise<boolean> {
  // Name and email go into the body, since a mailto address has no field for them here.
  const text = `${message}\n\n이름: ${name}\n이메일: ${email}`;
  let address = mailAddressOf(subject, text);
  // The encoded length counts, not the typed one. A Hangul syllable becomes nine characters such
  // as "%EA%B0%80", so some 220 of them already reach 2000.
  if (address.length > MOST_ADDRESS) {
    // Nothing has been opened at this point, so false leaves the user where he was, with his text
    // still in the form.
    if (!(await copyText(text))) return false;
    address = mailAddressOf(subject, '(여기에 Ctrl+V로 문의 내용을 붙여넣어 주세요.)');
  }
  // A mailto address leaves the page standing, so the code after it still runs. The browser
  // doesn't report whether a program opened, so true means no more than that the address was
  // handed over.
  window.location.href = address;
  return true;
}

/** Tells how to reach the support, and writes to it with the user's own mail program. */
export default function CustomerCenterPage() {
  const [isHandedOver, setIsHandedOver] = useFleeting<boolean>();
  const [isRefused, setIsRefused] = useState(false);

  const send = async (inquiry: Inquiry) => {
    const isOpening = await openMail(inquiry);
    // Set from each answer, so a later success takes the alert of an earlier refusal away.
    setIsRefused(!isOpening);
    if (!isOpening) return false;
    // The form counts as submitting until this promise settles, so its button stays busy and the
    // text stays in place while the program opens.
    await wait(OPENING_MS);
    setIsHandedOver(true);
    return true;
  };

  return (
    <article className="legal-page">
      <BackButton />
      <h1>회원정보 고객센터</h1>
      <div className="grid gap-4 md:grid-cols-2">
        <section className="info-card">
          <h2>📞 고객센터 연락처</h2>
          {SUPPORT_PHONE && (
            <>
              <h3>전화 문의</h3>
              <p>{SUPPORT_PHONE}</p>
              <p>평일 09:00 - 18:00 (주말, 공휴일 휴무)</p>
            </>
          )}
          {SUPPORT_MAIL && (
            <>
              <h3>이메일 문의</h3>
              <p>{SUPPORT_MAIL}</p>
              <p>24시간 접수 가능 (답변은 영업일 기준 1-2일 소요)</p>
            </>
          )}
        </section>
        <section className="info-card">
          <h2>💬 자주 묻는 질문</h2>
          <ul>
            <li>회원가입 및 계정 관리</li>
            <li>비밀번호 찾기 및 재설정</li>
            <li>개인정보 수정 및 삭제</li>
            <li>서비스 이용 방법</li>
            <li>결제 및 환불 문의</li>
          </ul>
        </section>
      </div>

      <h2>회원정보 관리</h2>
      <h3>🔒 개인정보 조회 및 수정</h3>
      <p>로그인한 뒤 화면 위쪽의 프로필 아이콘을 누르면 개인정보를 확인하고 수정할 수 있습니다.</p>
      <h3>🚪 회원 탈퇴</h3>
      <p>고객센터에 요청하면 탈퇴할 수 있습니다. 탈퇴하면 모든 데이터가 삭제되며 복구할 수 없습니다.</p>
      <h3>🔐 비밀번호 재설정</h3>
      <p>로그인 화면의 '비밀번호 찾기'를 누르면 가입할 때 적은 이메일로 재설정 링크를 보내드립니다.</p>

      {SUPPORT_MAIL && (
        <>
          <h2>문의하기</h2>
          {isHandedOver && (
            <Alert type="success" showIcon className="mb-4">
              메일 프로그램에서 보내기를 누르면 접수됩니다.
            </Alert>
          )}
          {isRefused && (
            <Alert type="danger" showIcon className="mb-4">
              문의 내용이 길어 메일 프로그램에 넘기지 못했습니다. 내용을 직접 복사해 위의 주소로 보내주세요.
            </Alert>
          )}
          <InquiryForm onSend={send} />
        </>
      )}

      <p className="legal-box">
        <strong>개인정보 처리 안내:</strong> 문의를 처리하기 위해 수집한 개인정보는 답변한 뒤 3개월 동안
        보관하고 자동으로 파기합니다. 자세한 내용은{' '}
        <ActionLink to="/privacy-policy">개인정보처리방침</ActionLink>을 확인해 주세요.
      </p>
    </article>
  );
}
