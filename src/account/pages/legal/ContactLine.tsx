/** How support can be reached, as far as this edition names a way. */
export const ContactLine = () => (
  <p>
    {[
      __SERVICES__.SUPPORT_MAIL && `이메일: ${__SERVICES__.SUPPORT_MAIL}`,
      __SERVICES__.SUPPORT_PHONE && `전화: ${__SERVICES__.SUPPORT_PHONE}`,
    ]
      .filter(Boolean)
      .join(' | ')}
  </p>
);
