import { Link, type LinkProps } from 'react-router';
import { classNames } from './classNames';

/** Goes to another page of the application, without loading it anew. */
export function ActionLink({ className, ...rest }: LinkProps) {
  return <Link {...rest} className={classNames('action-link', className)} />;
}
