import { Link, type LinkProps } from 'react-router';

/** Goes to another page of the application, without loading it anew. */
export function ActionLink(props: LinkProps) {
  return <Link {...props} />;
}
