/*
 * Shows the profile of the signed-in user and saves changes to it. Formik holds the text fields
 * and checks them against the yup rules, while the chosen picture and the notice live in component
 * state. A save goes to the server first and reaches the user slice only after it succeeded, so
 * the store never runs ahead of a refused request. What counts as a change is measured against the
 * store, not against what the form began with.
 */
import { Form, Formik } from 'formik';
import { Check } from 'lucide-react';
import { useState } from 'react';
import { object, ref, string } from 'yup';
import { saveProfile } from '@/account/client/profile';
import { FormField } from '@/account/pages/FormField';
import { closeSettings } from '@/core/state/settingsSlice';
import { store, useAppDispatch, useAppSelector } from '@/core/state/store';
import { renameUser, setUserConfigCn } from '@/core/state/userSlice';
import { logError } from '@/core/support/logging';
import { messageFor } from '@/core/support/UserError';
import { Alert, Avatar, Blank, Button, classNames, PasswordInput } from '@/ui/kit';
import { useFleeting } from '@/ui/useFleeting';
import { avatarOf, avatarOptions } from '@/workspace/frame/avatars';

/**
 * Keyed by the login type of the user. A match shows the notice about the service and hides both
 * password fields; for a login type that is not listed the lookup gives undefined and the fields
 * appear.
 */
const SERVICES: Record<string, string> = { google: 'Google 계정', naver: '네이버 계정' };

/**
 * Formik passes empty strings to yup as undefined, so a password left blank gets past min(8) and
 * needs no confirmation. With "1234567" the length rule fails; with "12345678" the confirmation
 * becomes required and has to be equal.
 */
const RULES = object({
  nickname: string().required('이름을 입력해주세요'),
  email: string().required('이메일을 입력해주세요').email('올바른 이메일 형식이 아닙니다'),
  password: string().min(8, '비밀번호는 최소 8자 이상이어야 합니다'),
  confirmPassword: string().when('password', ([password], rule) =>
    password
      ? rule.required('비밀번호 확인을 입력해주세요').oneOf([ref('password')], '비밀번호가 일치하지 않습니다')
      : rule,
  ),
});

/**
 * The outcome of a save, shown beside the buttons. Its type is handed to the alert and also
 * decides in shownMs how long the text stays.
 */
interface Notice {
  type: 'success' | 'warning' | 'danger';
  text: string;
}

/** A failure stays until the next attempt. */
const shownMs = ({ type }: Notice) => (type === 'danger' ? undefined : 3000);

/** The name, the picture and the password of who is signed in. */
export default function ProfileSettings() {
  const user = useAppSelector((state) => state.auth.user);
  // The key mounts a new form when another user signs in, so typed values and a picked avatar
  // don't carry over to him.
  return (
    <>
      <h4 className="mb-3">프로파일 설정</h4>
      {user.userId ? <ProfileForm key={user.userId} /> : <Blank lines={['로그인한 사용자가 없습니다.']} />}
    </>
  );
}

/**
 * Expects a signed-in user, which the caller has checked. The avatar sits outside Formik because
 * it is picked with buttons instead of a form field, so save has to add it to the request itself.
 */
function ProfileForm() {
  const dispatch = useAppDispatch();
  const user = useAppSelector((state) => state.auth.user);
  // Worked out from the store on every render, whereas the state below takes it only as its first
  // value. A difference between the two means that a picture was picked but not saved.
  const storedAvatar = avatarOf(user);
  const [avatarPath, setAvatarPath] = useState(storedAvatar);
  const [notice, setNotice] = useFleeting<Notice>(shownMs);
  const service = SERVICES[user.loginType];
  // Fixed when the form mounts, so later changes of the user in the store don't alter it. That is
  // why the reset after a save has to put in the new name and email itself.
  const [initialValues] = useState({
    userName: user.loginId,
    nickname: user.name,
    email: user.email,
    password: '',
    confirmPassword: '',
  });

  // Formik calls this only when the rules have passed. The login ID is left out of the values
  // taken here, since its field is disabled and the request uses the one from the store.
  const save = async (
    { nickname, email, password }: typeof initialValues,
    { resetForm }: { resetForm: (next: { values: typeof initialValues }) => void },
  ) => {
    // After renaming "A" to "B", the next save compares "B" with the "B" now in the store and
    // finds no change. An empty password counts as none.
    const hasChanged =
      nickname !== user.name || email !== user.email || !!password || avatarPath !== storedAvatar;
    if (!hasChanged) {
      setNotice({ type: 'warning', text: '변경된 내용이 없습니다.' });
      return;
    }
    // The request names things differently from the store: usrid is the user ID, and userName is
    // the login ID, while the name shown to others travels as nickname.
    const { userId: usrid, loginId: userName } = user;
    try {
      // All values go out together, the unchanged ones included; a password that was not typed
      // goes as an empty string.
      await saveProfile({ usrid, userName, nickname, email, password, avatarPath });
      // Another user may have signed in during the request. The store is read afresh because
      // `user` is still the one from the render that made this function; without the check, the
      // old name and picture would be written over the new user's.
      if (store.getState().auth.user.userId !== usrid) return;
      dispatch(setUserConfigCn({ avatarPath }));
      dispatch(renameUser({ name: nickname, email }));
      // Empties the fields of the password, which is typed for one time.
      resetForm({ values: { ...initialValues, nickname, email } });
      setNotice({ type: 'success', text: '프로파일이 성공적으로 업데이트되었습니다.' });
    } catch (error) {
      // The reset was not reached, so the fields keep what was typed and the user can simply press
      // save again.
      logError('[Profile]', error);
      setNotice({ type: 'danger', text: messageFor(error, '프로파일 업데이트에 실패했습니다.') });
    }
  };

  // Formik waits for the promise of save, which keeps isSubmitting true and the button loading
  // until the request has ended, also when save returns early.
  return (
    <Formik initialValues={initialValues} validationSchema={RULES} onSubmit={save}>
      {({ isSubmitting }) => (
        <Form noValidate className="max-w-xl">
          {service && (
            <Alert type="info" className="mb-4">
              <b>{service}</b>으로 로그인하셨습니다. 비밀번호는 해당 서비스에서 관리됩니다.
            </Alert>
          )}
          <h6 className="mb-2">프로파일 아바타</h6>
          <div className="mb-3 flex items-center gap-3">
            <Avatar size={64} src={avatarPath} />
            <p className="text-quiet">아래에서 원하는 아바타를 선택하세요</p>
          </div>
          <div className="mb-6 grid w-80 grid-cols-5 gap-3 ps-1">
            {avatarOptions.map(({ id, name, path }) => (
              <button
                key={id}
                type="button"
                title={name}
                aria-label={name}
                aria-pressed={path === avatarPath}
                className={classNames(
                  'relative rounded-full',
                  path === avatarPath && 'ring-2 ring-blue-500 ring-offset-2 dark:ring-offset-gray-800',
                )}
                onClick={() => setAvatarPath(path)}
              >
                <Avatar size={48} src={path} />
                {path === avatarPath && (
                  <Check
                    size={16}
                    className="absolute end-0 bottom-0 rounded-full bg-blue-500 p-0.5 text-white"
                    aria-hidden
                  />
                )}
              </button>
            ))}
          </div>
          <FormField name="userName" label="로그인 ID" placeholder="로그인 ID" disabled />
          <FormField name="nickname" label="이름" placeholder="이름" />
          <FormField name="email" label="이메일" type="email" placeholder="이메일" />
          {!service && (
            <>
              <FormField
                name="password"
                label="새 비밀번호 (변경 시에만 입력)"
                placeholder="새 비밀번호 (8자 이상)"
                autoComplete="new-password"
                control={PasswordInput}
              />
              <FormField
                name="confirmPassword"
                label="비밀번호 확인"
                placeholder="비밀번호를 다시 입력하세요"
                autoComplete="new-password"
                control={PasswordInput}
              />
            </>
          )}
          <div className="flex min-h-12 items-center justify-end gap-2">
            {notice && (
              <Alert type={notice.type} showIcon className="me-auto py-2">
                {notice.text}
              </Alert>
            )}
            <Button onClick={() => dispatch(closeSettings())}>취소</Button>
            <Button type="submit" variant="solid" loading={isSubmitting}>
              {isSubmitting ? '저장 중...' : '저장'}
            </Button>
          </div>
        </Form>
      )}
    </Formik>
  );
}
