// Passes the provider's answer on to the page that has asked, and leaves nothing of it in the address.
const answer = new URLSearchParams(location.hash.slice(1));
history.replaceState(null, '', location.pathname);
new BroadcastChannel('google-sign-in').postMessage({
  state: answer.get('state'),
  accessToken: answer.get('access_token'),
  error: answer.get('error'),
});
window.close();
