/** What went wrong stays; what went well floats by, and so does what takes long. */
export const Banners = ({
  error,
  success = '',
  busy = '',
}: {
  error: string;
  success?: string;
  busy?: string;
}) => (
  <>
    {error && (
      <p className="banner banner-error" role="alert">
        {error}
      </p>
    )}
    <div className="toast-place" role="status">
      {success && <p className="banner banner-success">{success}</p>}
      {busy && <p className="banner banner-busy">{busy}…</p>}
    </div>
  </>
);
